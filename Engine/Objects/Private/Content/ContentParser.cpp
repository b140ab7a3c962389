#include "Containers/StringConv.h"
#include "Content/ContentValue.h"
#include "Misc/RapidJson.h"

/** Creates the tree of values while the JSON reader reads a content file. */
class FContentParser
{
public:
	FContentParser(const char* text, SIZE_T size) : Text(text), Size(size), Stream(text, size) {}

	FContentValue Root;

	/** Reads the text up to the first syntax error. Reports this error, and removes the entry that contains it. */
	void Run(FContentErrors& errors)
	{
		using namespace rapidjson;
		constexpr unsigned flags =
			kParseCommentsFlag | kParseTrailingCommasFlag | kParseNumbersAsStringsFlag | kParseValidateEncodingFlag;
		Reader reader;
		const ParseResult result = reader.Parse<flags>(Stream, *this);
		if (result.IsError())
		{
			const int32 line = FindLine(result.Offset());
			int32 firstSkipped = line;
			// If the text ends too early, the last entry probably lacks a closing bracket. It then also contains the entries after it.
			if (!Root.Elements.IsEmpty() && (Nesting.Num() > 1 || result.Offset() == Size))
			{
				firstSkipped = Root.Elements.Pop().Line;
			}
			errors.Add(
				line, FString::Printf(TEXT("%hs All entries from line %d on are skipped"), Describe(result), firstSkipped));
		}
	}

	/** Reports and removes members that have the same name as an earlier member of their object. */
	static void RemoveRepeatedMembers(FContentValue& value, FContentErrors& errors)
	{
		for (int32 index = value.Elements.Num() - 1; index >= 0; --index)
		{
			FContentValue& element = value.Elements[index];
			if (value.IsObject() && value.Find(*element.Key) != &element)
			{
				errors.Add(element, FString::Printf(TEXT("\"%s\" is defined twice. The first definition is used"), *element.Key));
				value.Elements.RemoveAt(index);
			}
			else
			{
				RemoveRepeatedMembers(element, errors);
			}
		}
	}

	// Functions that the JSON reader calls. If one of them returns false, the reader stops.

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
		return true;
	}

	// The JSON reader passes all numbers as text, so it never calls these functions.
	bool Int(int) { return false; }
	bool Uint(unsigned) { return false; }
	bool Int64(int64_t) { return false; }
	bool Uint64(uint64_t) { return false; }
	bool Double(double) { return false; }

private:
	/** Maximum depth of nested values. Limited, because the values are processed recursively, and the stack could overflow. */
	static constexpr int32 MaxDepth = 64;

	static FString ToString(const char* text, SIZE_T length) { return FString(FUTF8ToTCHAR(text, int32(length)).Get()); }

	const char* Describe(const rapidjson::ParseResult& result) const
	{
		using namespace rapidjson;
		const ParseErrorCode code = result.Code();
		const SIZE_T place = result.Offset();
		const bool isAtLineEnd = place < Size && (Text[place] == '\n' || Text[place] == '\r');
		// The JSON reader reports a line end inside a text as an invalid character.
		if (code == kParseErrorStringMissQuotationMark ||
			(isAtLineEnd && (code == kParseErrorStringEscapeInvalid || code == kParseErrorStringInvalidEncoding)))
		{
			return "the closing quote of the text is missing.";
		}
		switch (code)
		{
		case kParseErrorDocumentRootNotSingular:
			return "there is one closing bracket too many before this.";
		case kParseErrorValueInvalid:
			return "this is not a valid value. Texts need quotes.";
		case kParseErrorObjectMissName:
			return "the name of a member is missing. Names need quotes.";
		case kParseErrorStringEscapeInvalid:
			return "a backslash in a text has to be written twice.";
		case kParseErrorStringInvalidEncoding:
			return "the text is not in UTF-8. Save the file with this encoding.";
		case kParseErrorTermination:
			return "too many nested brackets.";
		default:
			return GetParseError_En(code);
		}
	}

	/** Returns the line number of a position. Each call has to pass a position that is not before the previous one. */
	int32 FindLine(SIZE_T place)
	{
		for (; Counted < place && Counted < Size; ++Counted)
		{
			Line += Text[Counted] == '\n';
		}
		return Line;
	}

	bool Add(FContentValue value)
	{
		value.Line = FindLine(Stream.Tell());
		if (Nesting.IsEmpty())
		{
			Root = MoveTemp(value);
		}
		else
		{
			Nesting.Last()->Add(MoveTemp(value), Exchange(NextKey, FString()));
		}
		return true;
	}

	bool Open(FContentValue::EKind kind)
	{
		if (Nesting.Num() == MaxDepth)
		{
			return false;
		}
		Add(FContentValue(kind));
		Nesting.Add(Nesting.IsEmpty() ? &Root : &Nesting.Last()->Elements.Last());
		return true;
	}

	bool Close()
	{
		Nesting.Pop(false);
		return true;
	}

	const char* const Text;
	const SIZE_T Size;
	rapidjson::MemoryStream Stream;
	/** Objects and lists that are not closed yet, the outermost first. */
	TArray<FContentValue*> Nesting;
	FString NextKey;
	SIZE_T Counted = 0;
	int32 Line = 1;
};

FContentValue FContentValue::Parse(const TArray<uint8>& utf8, FContentErrors& errors)
{
	const char* const text = reinterpret_cast<const char*>(utf8.GetData());
	const SIZE_T size = SIZE_T(utf8.Num());
	const SIZE_T mark = size >= 3 && memcmp(text, "\xEF\xBB\xBF", 3) == 0 ? 3 : 0; // byte order mark
	FContentParser parser(text + mark, size - mark);
	parser.Run(errors);
	FContentParser::RemoveRepeatedMembers(parser.Root, errors);
	return MoveTemp(parser.Root);
}
