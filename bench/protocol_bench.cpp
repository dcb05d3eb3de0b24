// Writing and reading the two heaviest kinds of message, beside Protocol Buffers with the same fields and
// values.
#include <benchmark/benchmark.h>
#include <google/protobuf/message.h>

#include "Protocol/MessageSchema.h"
#include "Protocol/ProtocolDefine.h"
#include "messages.pb.h"
#include "platform/device/utility.h"

namespace {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

constexpr int itemsInBag = 200;

/// Texts as long as those of the game: names, icon paths, looks.
std::string textFor(std::string_view field, int i) {
  if (field.find("Icon") != field.npos) return "common/item/equipment_" + std::to_string(1000 + i) + ".png";
  if (field.find("AnimationIndexCode") != field.npos)
    return R"({"dressedType":"gun","dressedPart":"gun","dressedAni":"gun_)" + std::to_string(i) + R"("})";
  return "突击步枪" + std::to_string(i);
}

/// Fills the message with values; lists get as many as asked.
void fill(Message& message, int items) {
  const auto* reflection = message.GetReflection();
  for (int f = 0; f < message.GetDescriptor()->field_count(); ++f) {
    const FieldDescriptor* field = message.GetDescriptor()->field(f);
    if (field->type() == FieldDescriptor::TYPE_BYTES) {
      reflection->SetString(&message, field, std::string(static_cast<size_t>(items) * 60, 'x'));
      continue;
    }
    const int count = field->is_repeated() ? items : 1;
    for (int i = 0; i < count; ++i) {
      const bool list = field->is_repeated();
      switch (field->cpp_type()) {
        case FieldDescriptor::CPPTYPE_INT32:
          list ? reflection->AddInt32(&message, field, i * 977 + f)
               : reflection->SetInt32(&message, field, f * 977);
          break;
        case FieldDescriptor::CPPTYPE_BOOL:
          list ? reflection->AddBool(&message, field, i % 2) : reflection->SetBool(&message, field, true);
          break;
        default:
          list ? reflection->AddString(&message, field, textFor(field->name(), i))
               : reflection->SetString(&message, field, textFor(field->name(), f));
      }
    }
  }
}

/// The same values as a message of the game.
Ref<Table> recordOf(const Message& message, const MessageFormat& format) {
  auto result = make<MessageRecord>(format);
  const auto* reflection = message.GetReflection();
  for (int f = 0; f < message.GetDescriptor()->field_count(); ++f) {
    const FieldDescriptor* field = message.GetDescriptor()->field(f);
    auto value = [&](int i) -> Value {
      switch (field->cpp_type()) {
        case FieldDescriptor::CPPTYPE_INT32:
          return i < 0 ? reflection->GetInt32(message, field)
                       : reflection->GetRepeatedInt32(message, field, i);
        case FieldDescriptor::CPPTYPE_BOOL:
          return i < 0 ? reflection->GetBool(message, field) : reflection->GetRepeatedBool(message, field, i);
        default:
          return i < 0 ? reflection->GetString(message, field)
                       : reflection->GetRepeatedString(message, field, i);
      }
    };
    if (!field->is_repeated()) {
      result->set(field->name(), value(-1));
      continue;
    }
    auto list = make<Table>();
    for (int i = 0; i < reflection->FieldSize(message, field); ++i) list->append(value(i));
    result->set(field->name(), list);
  }
  return result;
}

template <class Proto>
void measure(const std::string& name, MessageId id, int items) {
  Proto message;
  fill(message, items);
  const MessageFormat& format = *ProtocolSToC::get(id);
  const Ref<Table> fields = recordOf(message, format);
  std::string packet;
  Packet::write(packet, format, *fields);
  const std::string bytes = message.SerializeAsString();

  benchmark::RegisterBenchmark((name + "/write/packet").c_str(), [=, &format](benchmark::State& state) {
    PoktaCmUtil::setEncryptProtocol(false);  // a bench that starts the game switches it on
    std::string out;
    for (auto _ : state) {
      out.clear();
      Packet::write(out, format, *fields);
      benchmark::DoNotOptimize(out.data());
    }
  });
  benchmark::RegisterBenchmark((name + "/write/protobuf").c_str(), [message](benchmark::State& state) {
    std::string out;
    for (auto _ : state) {
      out.clear();
      message.AppendToString(&out);
      benchmark::DoNotOptimize(out.data());
    }
  });
  benchmark::RegisterBenchmark((name + "/read/packet").c_str(), [=, &format](benchmark::State& state) {
    PoktaCmUtil::setEncryptProtocol(false);
    for (auto _ : state) benchmark::DoNotOptimize(Packet::read(format, std::string_view(packet).substr(6)));
  });
  benchmark::RegisterBenchmark((name + "/read/protobuf").c_str(), [bytes](benchmark::State& state) {
    for (auto _ : state) {
      Proto received;
      benchmark::DoNotOptimize(received.ParseFromString(bytes));
    }
  });
}

const bool registered = [] {
  measure<proto::RoleActorLoginOk>("roleLogin", ProtocolDefine::ACCOUNT_RoleActorLoginOk, 8);
  measure<proto::GetPackListOk>("bag", ProtocolDefine::PLAYER_GetPackListOk, itemsInBag);
  return true;
}();

}  // namespace
