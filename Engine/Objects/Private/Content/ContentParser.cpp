#include "Content/ContentValue.h"
#include "Containers/StringConv.h"
#include "Misc/RapidJson.h"

/** Builds the tree of values from what the reader meets. */
class FContentParser
{
public:
	explicit FContentParser(const rapidjson::MemoryStream& stream, const uint8* text) : Stream(stream), Text(text) {}

	FContentValue Root;
	FString Problem;

	bool Null() { return Add(FContentValue()); }
	bool Bool(bool value) { return Add(FContentValue(FContentValue::EKind::Bool, value ? TEXT("true") : TEXT("false"))); }
	bool RawNumber(const char* text, rapidjson::SizeType length, bool)
	{
		return Add(FContentValue(FContentValue::EKind::Number, ToString(text, length)));
	}
	bool String(const char* text, rapidjson::SizeType length, bool)
	{
		return Add(FContentValue(FContentValue::EKind::String, ToString(text, length)));
	}
	bool StartObject() { return Open(FContentValue::EKind::Object); }
	bool StartArray() { return Open(FContentValue::EKind::Array); }
	bool EndObject(rapidjson::SizeType) { return Close(); }
	bool EndArray(rapidjson::SizeType) { return Close(); }
	bool Key(const char* text, rapidjson::SizeType length, bool)
	{
		NextKey = ToString(text, length);
		if (Nesting.Last()->Find(*NextKey))
		{
			Problem = FString::Printf(TEXT("\"%s\" stands here twice"), *NextKey);
			return false;
		}
		return true;
	}

	// The reader hands out numbers as they are spelt.
	bool Int(int) { return false; }
	bool Uint(unsigned) { return false; }
	bool Int64(int64_t) { return false; }
	bool Uint64(uint64_t) { return false; }
	bool Double(double) { return false; }

	int32 FindLine()
	{
		for (const SIZE_T end = Stream.Tell(); Counted < end; ++Counted)
		{
			Line += Text[Counted] == '\n';
		}
		return Line;
	}

private:
	/** Deeper than any content, and shallow enough for functions that call themselves. */
	static constexpr int32 MaxDepth = 64;

	static FString ToString(const char* text, SIZE_T length) { return FString(FUTF8ToTCHAR(text, int32(length)).Get()); }

	bool Add(FContentValue value)
	{
		value.Line = FindLine();
		if (Nesting.IsEmpty())
		{
			Root = MoveTemp(value);
		}
		else
		{
			Nesting.Last()->Add(MoveTemp(value), MoveTemp(NextKey));
		}
		NextKey.Reset();
		return true;
	}

	bool Open(FContentValue::EKind kind)
	{
		if (Nesting.Num() == MaxDepth)
		{
			Problem = TEXT("too many brackets inside each other");
			return false;
		}
		FContentValue* const parent = Nesting.IsEmpty() ? nullptr : Nesting.Last();
		Add(FContentValue(kind));
		Nesting.Add(parent ? &parent->Elements.Last() : &Root);
		return true;
	}

	bool Close()
	{
		Nesting.Pop(false);
		return true;
	}

	const rapidjson::MemoryStream& Stream;
	const uint8* Text;
	SIZE_T Counted = 0;
	int32 Line = 1;
	FString NextKey;
	/** Those that are not closed yet. Only the last of them grows, so the pointers hold. */
	TArray<FContentValue*> Nesting;
};

FContentValue FContentValue::Parse(const TArray<uint8>& utf8, FContentErrors& errors)
{
	using namespace rapidjson;
	constexpr unsigned flags =
		kParseCommentsFlag | kParseTrailingCommasFlag | kParseNumbersAsStringsFlag | kParseValidateEncodingFlag;
	MemoryStream stream(reinterpret_cast<const char*>(utf8.GetData()), SIZE_T(utf8.Num()));
	FContentParser parser(stream, utf8.GetData());
	Reader reader;
	if (const ParseResult result = reader.Parse<flags>(stream, parser); result.IsError())
	{
		errors.Add(parser.FindLine(), parser.Problem.IsEmpty() ? FString(GetParseError_En(result.Code())) : parser.Problem);
		return FContentValue();
	}
	return MoveTemp(parser.Root);
}
