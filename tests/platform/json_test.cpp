#include "platform/io/json.h"

#include <gtest/gtest.h>

#include "core/error.h"
#include "platform/io/xml.h"

TEST(Json, ValuesComeBackAsTheyWere) {
  for (const char* text : {"{}", "[1,2,3]", R"({"b":1,"a":[{"x":0.1},{"x":-2.5}],"t":true,"f":false})",
                           "\"\"", "null", R"({"1":"text key"})", R"("\"\\\n\r\t\u0001\u0000/")",
                           "[1e+300,9007199254740991]", "\"\xe4\xbd\xa0\xe5\xa5\xbd\""})
    EXPECT_EQ(toJson(parseJson(text)), text);
  EXPECT_EQ(parseJson(R"("\u4f60\ud83d\ude00")").text(), "\xe4\xbd\xa0\xf0\x9f\x98\x80");
}

TEST(Json, NumbersAreExactAndWholeOnesHaveNoPoint) {
  EXPECT_EQ(toJson(parseJson("[3.0,-0.5e1,123456789012345]")), "[3,-5,123456789012345]");
  for (const char* text : {"0.3", "-0.1", "123456.789012345", "9007199254740993", "0.000001",
                           "1.7976931348623157e308", "2.2250738585072014E-308", "1e-999", "5e-324"})
    EXPECT_EQ(parseJson(text).number(), std::strtod(text, nullptr)) << text;
}

TEST(Json, MembersAndGaps) {
  Value value = parseJson(R"({"a":1,"b":null,"a":2,"list":[1,null,3]})");
  EXPECT_EQ(value["a"].integer(), 2);
  EXPECT_EQ(value.table().count(), 2);
  EXPECT_EQ(value["list"][3].integer(), 3);
  EXPECT_TRUE(value["list"][2].isNil());
  Value many =
      parseJson(R"({"a":0,"b":1,"c":2,"d":3,"e":4,"f":5,"g":6,"h":7,"i":8,"a":null,"b":9,"c":null,"c":1})");
  EXPECT_EQ(toJson(many), R"({"b":9,"c":1,"d":3,"e":4,"f":5,"g":6,"h":7,"i":8})");
  EXPECT_EQ(toJson(table({{7, "x"}, {"name", "y"}})), R"({"7":"x","name":"y"})");
}

TEST(Json, MalformedTextRaisesOrGivesNil) {
  std::vector<std::string> texts = {
      "",           "{",        "}",           "[1,]",        "[1 2]",
      "{a:1}",      "{\"a\"}",  "{,}",         "[1] x",       "NaN",
      "tru",        "-",        "01",          "1.",          ".5",
      "+1",         "1e",       "1e999",       "\"",          "\"\\",
      "\"\\x\"",    "\"a\nb\"", "\"\\u12g4\"", "\"\\ud800\"", "\"\\ud800\\u0041\"",
      "\"\\udc00\""};
  texts.push_back(std::string("[1]\0x", 5));
  texts.push_back(std::string(100000, '['));
  std::string deep;
  for (int i = 0; i < 100000; ++i) deep += "{\"a\":";
  texts.push_back(deep);
  for (const std::string& text : texts) {
    SCOPED_TRACE(text.substr(0, 20));
    EXPECT_THROW(parseJson(text), ScriptError);
    EXPECT_TRUE(tryParseJson(text).isNil());
  }
  EXPECT_EQ(parseJson(std::string_view("[1]\0", 4))[1].integer(), 1);
}

TEST(Json, WhatJsonCanNotHoldRaises) {
  EXPECT_THROW(toJson(0.0 / 0.0), ScriptError);
  EXPECT_THROW(toJson(Value::bytes("x")), ScriptError);
  auto loop = table();
  loop->set("self", loop);
  EXPECT_THROW(toJson(loop), ScriptError);
  loop->clear();
}

TEST(Xml, TreeOfNodes) {
  auto root =
      parseXml("<?xml version='1.0'?><a x='1' y='&lt;'>t<b> </b><!-- note --><c><![CDATA[<d>]]></c></a>");
  ASSERT_TRUE(root);
  EXPECT_EQ(root->name, "a");
  EXPECT_EQ(root->text, "t");
  EXPECT_EQ(root->get("y"), "<");
  EXPECT_EQ(root->get("z", "none"), "none");
  EXPECT_EQ(root->child("b")->text, " ");
  EXPECT_EQ(root->child("c")->text, "<d>");
  EXPECT_FALSE(root->child("d"));
}

TEST(Xml, MalformedTextGivesNone) {
  std::string deep;
  for (int i = 0; i < 100000; ++i) deep += "<a>";
  for (int i = 0; i < 100000; ++i) deep += "</a>";
  for (const std::string& text :
       {std::string(), std::string("text"), std::string("<a>"), std::string("<a></b>"),
        std::string("<a x=1/>"), std::string("<a/><b/>"), deep})
    EXPECT_FALSE(parseXml(text)) << text.substr(0, 20);
}

// Work that grows with the square of these sizes would not end within a test's time.
TEST(Json, RepeatedNamesAndGapsCostNoMoreThanOthers) {
  std::string names = "{", cells = "[";
  for (int i = 0; i < 500'000; ++i) {
    names += R"("a":1,)";
    cells += "1,";
  }
  EXPECT_EQ(toJson(parseJson(names + R"("a":2})")), R"({"a":2})");
  const Value list = parseJson(cells + "null,1]");
  int seen = 0;
  while (seen < list.table().length()) ++seen;
  EXPECT_EQ(seen, 500'000);
}

TEST(Json, WhatIsWrittenCanBeReadWhateverTheBytes) {
  for (const char* text : {"a\xff", "\xed\xa0\x80", "\xc0\x80", "\xf4\x90\x80\x80"})
    EXPECT_TRUE(tryParseJson(toJson(table({{text, text}}))).isTable());
}
