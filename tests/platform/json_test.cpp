#include "platform/json.h"

#include <gtest/gtest.h>

#include "core/error.h"
#include "platform/xml.h"

TEST(Json, ValuesComeBackAsTheyWere) {
  for (const char* text : {"{}", "[1,2,3]", R"({"b":1,"a":[{"x":0.1},{"x":-2.5}],"t":true,"f":false})",
                           "\"\"", "null", R"({"1":"text key"})", R"("\"\\\n\r\t\u0001\u0000/")",
                           "[1e+300,9007199254740991]", "\"\xe4\xbd\xa0\xe5\xa5\xbd\""})
    EXPECT_EQ(toJson(parseJson(text)), text);
  EXPECT_EQ(parseJson(R"("\u4f60\ud83d\ude00")").text(), "\xe4\xbd\xa0\xf0\x9f\x98\x80");
}

TEST(Json, NumbersAreExactAndWholeOnesHaveNoPoint) {
  EXPECT_EQ(toJson(parseJson("[3.0,-0.5e1,123456789012345]")), "[3,-5,123456789012345]");
  EXPECT_EQ(parseJson("0.3").number(), 0.3);
  EXPECT_EQ(parseJson("1.7976931348623157e308").number(), 1.7976931348623157e308);
}

TEST(Json, MembersAndGaps) {
  Value value = parseJson(R"({"a":1,"b":null,"a":2,"list":[1,null,3]})");
  EXPECT_EQ(value["a"].integer(), 2);
  EXPECT_EQ(value.table().count(), 2);
  EXPECT_EQ(value["list"][3].integer(), 3);
  EXPECT_TRUE(value["list"][2].isNil());
  EXPECT_EQ(toJson(table({{7, "x"}, {"name", "y"}})), R"({"7":"x","name":"y"})");
}

TEST(Json, MalformedTextRaisesOrGivesNil) {
  std::string deep(100000, '[');
  std::string deepObject;
  for (int i = 0; i < 100000; ++i) deepObject += "{\"a\":";
  for (const std::string& text : {std::string(), std::string("{"), std::string("[1,]"), std::string("{a:1}"),
                                  std::string("[1] x"), std::string("\"\\ud800\""), std::string("NaN"),
                                  std::string("1e999"), std::string("[1]\0x", 5), deep, deepObject}) {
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
