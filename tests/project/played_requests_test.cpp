// The practice server plays every request that the game's code names.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <set>

#include "Protocol/MessageSchema.h"
#include "platform/io/files.h"
#include "server/Handler.h"
#include "server/Replies.h"

namespace {
std::set<std::string> wordsOfTheSources() {
  std::set<std::string> words;
  for (const auto& entry :
       std::filesystem::recursive_directory_iterator(KEngine::getPackagePath() + "/../src")) {
    if (entry.path().extension() != ".cpp") continue;
    // This one only lists what must be sent again.
    if (entry.path().filename() == "ProtocolProcessorCommon.cpp") continue;
    std::ifstream file(entry.path());
    std::string word;
    for (char c; file.get(c);)
      if (std::isalnum(static_cast<unsigned char>(c)) || c == '_')
        word += c;
      else if (!word.empty())
        words.insert(std::exchange(word, {}));
  }
  return words;
}

TEST(PlayedRequests, AreAllThatTheGameSends) {
  const std::set<std::string> words = wordsOfTheSources();
  int sent = 0;
  for (const MessageFormat& request : ProtocolCToS::all()) {
    if (!words.contains(request.name)) continue;
    ++sent;
    const auto reply = Replies::replyTo(request.id);
    EXPECT_TRUE(answeringOf(request.id).handler || !reply || Replies::fromFiles(*reply)) << request.name;
  }
  EXPECT_GT(sent, 150);
}
}  // namespace
