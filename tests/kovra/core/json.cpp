#include "kovra/core/json.h"

#include <cerrno>
#include <gtest/gtest.h>

#include "files.h"
#include "parsejson.h"

using kovra::JsonReaderEx;
using kovra::JsonWriterEx;
using kovra::Ret;

namespace {

/// The value as a T, or `other` when it is of another type.
template <class T>
T Get(const Json::Value& value, T other) {
    const T before = other;
    EXPECT_TRUE(Json::FromJson(value, other) || other == before);
    return other;
}

}  // namespace

TEST(Json, ReadsOnlyValuesOfTheRightType) {
    const Json::Value json =
        ParseJson(R"({"int": -3, "whole": 3.0, "half": 3.5, "big": 3000000000, "text": "a", "flag": true})");

    EXPECT_EQ(Get(json["int"], 7), -3);
    EXPECT_EQ(Get(json["whole"], 7), 3);
    EXPECT_EQ(Get(json["half"], 7), 7);
    EXPECT_EQ(Get(json["big"], 7), 7);
    EXPECT_EQ(Get(json["big"], 7u), 3000000000u);
    EXPECT_EQ(Get(json["int"], 7u), 7u);
    EXPECT_EQ(Get(json["int"], 0.5), -3.0);
    EXPECT_EQ(Get(json["half"], 0.5f), 3.5f);
    EXPECT_EQ(Get(json["text"], 0.5), 0.5);
    EXPECT_EQ(Get(json["text"], std::string("x")), "a");
    EXPECT_EQ(Get(json["int"], std::string("x")), "x");
    EXPECT_EQ(Get(json["flag"], false), true);
    EXPECT_EQ(Get(json["int"], false), false);
    EXPECT_EQ(Get(json["missing"], 7), 7);
}

TEST(Json, WritesWhatItReads) {
    Json::Value json;
    Json::ToJson(json["text"], std::string("ž"));
    Json::ToJson(json["plain"], "a");
    Json::ToJson(json["int"], -3);
    Json::ToJson(json["unsigned"], 3000000000u);
    Json::ToJson(json["float"], 0.5f);
    Json::ToJson(json["flag"], true);
    Json::ToJson(Json::ValueById(json, 0), 12);
    std::string text;
    Json::ValueAsString(json, text);
    EXPECT_EQ(
        text,
        R"({"0":12,"flag":true,"float":0.5,"int":-3,"plain":"a","text":"\u017e","unsigned":3000000000})");

    const Json::Value read = ParseJson(text);
    EXPECT_EQ(Get(Json::ValueById(read, 0), 0), 12);
    EXPECT_TRUE(Json::ValueById(read, 10).isNull());
    EXPECT_TRUE(Json::ValueById(ParseJson("[1]"), 0).isNull()) << "no object";

    json = 5;
    Json::StringAsValue("{\"a\":", json);
    EXPECT_EQ(json, 5);
}

TEST(Json, ReadsColours) {
    const struct {
        const char* json;
        unsigned color;
    } cases[] = {{"\"#ff8000\"", 0xff8000}, {"\"#7\"", 7}, {"\"#\"", 99}, {"\"\"", 99},
                 {"\"ff8000\"", 99},        {"12", 99},    {"null", 99},  {"\"#xyz\"", 0}};
    for (const auto& test : cases)
        EXPECT_EQ(Json::AsColor(ParseJson(test.json), 99), test.color) << test.json;
}

TEST(Json, FillsFixedBuffers) {
    char text[5] = "old";
    uint32_t codepage = 1250;
    Json::CharArrayDst target{text, sizeof text, &codepage};
    EXPECT_FALSE(target.FromJson(5));
    EXPECT_STREQ(text, "old");
    EXPECT_EQ(codepage, 1250u);
    EXPECT_TRUE(target.FromJson("12345"));
    EXPECT_STREQ(text, "1234");
    EXPECT_EQ(codepage, 65001u);

    Json::Value json;
    Json::CharArraySrc{text, sizeof text}.ToJson(json);
    EXPECT_EQ(json, "1234");
}

TEST(Json, ReadsFilesAndTellsWhatIsWrong) {
    const TempFolder folder;
    Json::Value json = 5;
    JsonReaderEx reader;
    errno = EIO;
    EXPECT_EQ(reader.Read(folder.Path("missing"), json, false), Ret::NoError);
    EXPECT_EQ(json, 5);
    EXPECT_EQ(reader.Read(folder.Path("missing"), json, true), Ret::FileDescriptor);
    EXPECT_EQ(errno, ENOENT);
    EXPECT_EQ(reader.Read(folder.Path(), json, true), Ret::Read);

    const struct {
        std::string text;
        Ret ret;
    } cases[] = {
        {"{\"a\": 1} // comment", Ret::NoError},
        {"[1, 2]\xFF ]]", Ret::NoError},
        {"", Ret::CompatibilityError},
        {"{\"a\": ", Ret::CompatibilityError},
        {std::string(2000, '['), Ret::CompatibilityError},  // nested deeper than the library goes
    };
    for (const auto& test : cases) {
        folder.Write("file", test.text);
        EXPECT_EQ(reader.Read(folder.Path("file"), json, true), test.ret) << test.text;
        EXPECT_EQ(reader.GetMessage().empty(), test.ret == Ret::NoError) << test.text;
    }
}

TEST(Json, WritesFilesInStyle) {
    const TempFolder folder;
    Json::Value json;
    json["a"][0] = 1;
    EXPECT_EQ(JsonWriterEx().Write(folder.Path("file"), json), Ret::NoError);
    EXPECT_EQ(folder.Read("file"), json.toStyledString());
    EXPECT_EQ(JsonWriterEx().Write(folder.Path("missing/file"), json), Ret::FileDescriptor);
}
