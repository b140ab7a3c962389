#include "Containers/StringConv.h"
#include "Content/ContentValue.h"
#include "Math/MathUtility.h"
#include "Misc/RapidJson.h"

#include <string>

/**
 * Creates the tree of values while the JSON reader reads a content file.
 *
 * The JSON reader stops at the first error. The remaining text is then read by another call. The indentation shows where to continue: a
 * line is treated as a member of an open object if it begins in the same column as the object's first member.
 */
class FContentParser
{
public:
	explicit FContentParser(const TArray<uint8>& utf8)
		: Text(reinterpret_cast<const char*>(utf8.GetData())), Size(SIZE_T(utf8.Num()))
	{
	}

	FContentValue Root;
	struct FMistake
	{
		int32 Line;
		FString What;
	};
	TArray<FMistake> Mistakes;

	/** Reads the text. With `mends`, skips members with errors. Otherwise, returns false at the first error. */
	bool Run(bool mends)
	{
		using namespace rapidjson;
		constexpr unsigned flags =
			kParseCommentsFlag | kParseTrailingCommasFlag | kParseNumbersAsStringsFlag | kParseValidateEncodingFlag;
		constexpr int32 maxMistakes = 20;
		bMends = mends;

		SIZE_T from = Size >= 3 && memcmp(Text, "\xEF\xBB\xBF", 3) == 0 ? 3 : 0;
		std::string reopening;
		for (int32 mistakes = 1;; ++mistakes)
		{
			// After an error, `reopening` contains the brackets that are still open. Puts them before the rest of the text.
			const std::string rest = reopening.empty() ? std::string() : reopening + std::string(Text + from, Size - from);
			MemoryStream stream(rest.empty() ? Text + from : rest.data(), rest.empty() ? Size - from : rest.size());
			Stream = &stream;
			Start = from - reopening.size();
			Reader reader;
			const ParseResult result = reader.Parse<flags>(stream, *this);
			if (!result.IsError())
			{
				return true;
			}
			if (!mends)
			{
				return false;
			}
			const SIZE_T place = Problem.IsEmpty() ? Start + result.Offset() : ProblemPlace;
			Mistakes.Add({FindLine(place), Describe(result, place)});
			Problem.Reset();
			if (mistakes == maxMistakes || !FindNextMember(place, from, reopening))
			{
				break;
			}
		}
		while (!Nesting.IsEmpty())
		{
			Close();
		}
		return true;
	}

	// Functions that the JSON reader calls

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
		if (IsReopening())
		{
			return true;
		}
		FLevel& object = Nesting.Last();
		if (bMends)
		{
			SIZE_T begin;
			const int32 indent = FindIndent(Start + Stream->Tell(), begin);
			if (object.Value->GetElements().IsEmpty())
			{
				object.Indent = indent;
			}
			else if (indent != INDEX_NONE && indent < object.Indent && FindLevel(indent) != INDEX_NONE)
			{
				ProblemPlace = begin;
				Problem = TEXT("a closing bracket is missing before this");
				return false;
			}
		}
		NextKey = ToString(text, length);
		bIsRepeated = object.Value->Find(*NextKey) != nullptr;
		if (bIsRepeated)
		{
			Mistakes.Add({FindLine(Start + Stream->Tell()),
				FString::Printf(TEXT("\"%s\" is defined twice. The first definition is used"), *NextKey)});
		}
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
	/** Marks invalid values, in place of their line number. They are removed when their object or list is complete. */
	static constexpr int32 DroppedLine = -1;

	/** An object or list that is not closed yet. */
	struct FLevel
	{
		FContentValue* Value;
		/** Column of the object's first member. INDEX_NONE if other text precedes this member on its line. */
		int32 Indent = INDEX_NONE;
	};

	static FString ToString(const char* text, SIZE_T length) { return FString(FUTF8ToTCHAR(text, int32(length)).Get()); }

	FString Describe(const rapidjson::ParseResult& result, SIZE_T place) const
	{
		if (!Problem.IsEmpty())
		{
			return Problem;
		}
		// True if the closing quote of a string is missing at the end of the line.
		const bool isOpenText = result.Code() == rapidjson::kParseErrorStringMissQuotationMark ||
								((result.Code() == rapidjson::kParseErrorStringEscapeInvalid ||
									 result.Code() == rapidjson::kParseErrorStringInvalidEncoding) &&
									place < Size && (Text[place] == '\n' || Text[place] == '\r'));
		return isOpenText ? FString(TEXT("the closing quote of the text is missing"))
						  : FString(rapidjson::GetParseError_En(result.Code()));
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

	/**
	 * Sets `begin` to the start of the member name that ends at `end`. Returns its column, or INDEX_NONE if other text precedes the name.
	 */
	int32 FindIndent(SIZE_T end, SIZE_T& begin) const
	{
		SIZE_T line = end;
		while (line > 0 && Text[line - 1] != '\n')
		{
			--line;
		}
		const SIZE_T first = SkipBlanks(line);
		begin = first;
		SIZE_T quote = first + 1;
		while (quote < end && Text[quote] != '"')
		{
			quote += Text[quote] == '\\' ? 2 : 1;
		}
		return quote + 1 == end ? int32(first - line) : INDEX_NONE;
	}

	/** Returns the index in Nesting of the innermost open object whose members begin in the column `indent`. */
	int32 FindLevel(int32 indent) const
	{
		return Nesting.FindLastByPredicate([indent](const FLevel& open) { return open.Indent == indent; });
	}

	SIZE_T SkipBlanks(SIZE_T place) const
	{
		while (place < Size && (Text[place] == ' ' || Text[place] == '\t'))
		{
			++place;
		}
		return place;
	}

	/**
	 * Sets `from` to the position where parsing can continue after an error, and `reopening` to the brackets that are open there. Returns
	 * false if there is no such position.
	 */
	bool FindNextMember(SIZE_T mistake, SIZE_T& from, std::string& reopening)
	{
		if (Nesting.IsEmpty())
		{
			// An extra closing bracket has closed the root object. Opens the root object again.
			Nesting.Add({&Root, RootIndent});
		}
		SIZE_T line = FMath::Min(mistake, Size);
		while (line > 0 && Text[line - 1] != '\n')
		{
			--line;
		}
		while (line < Size)
		{
			const SIZE_T first = SkipBlanks(line);
			const bool isName = first >= mistake && first < Size && Text[first] == '"';
			const int32 level = isName ? FindLevel(int32(first - line)) : INDEX_NONE;
			if (level != INDEX_NONE)
			{
				from = line;
				Reopen(level, reopening);
				return true;
			}
			while (line < Size && Text[line++] != '\n')
			{
			}
		}
		return false;
	}

	void Reopen(int32 level, std::string& reopening)
	{
		while (Nesting.Num() > level + 1)
		{
			Close();
		}
		reopening.clear();
		for (int32 index = 0; index <= level; ++index)
		{
			const bool isObject = Nesting[index].Value->IsObject();
			const bool isNamed = isObject && index < level;
			reopening += isNamed ? "{\"\":" : isObject ? "{" : "[";
			Reopened += isNamed ? 2 : 1;
		}
	}

	/** Must be called once for each bracket or key. Returns true if Reopen has added it, so that it is not in the text. */
	bool IsReopening() { return Reopened > 0 && Reopened-- > 0; }

	bool Add(FContentValue value)
	{
		value.Line = bIsRepeated ? DroppedLine : FindLine(Start + Stream->Tell());
		bIsRepeated = false;
		if (Nesting.IsEmpty())
		{
			Root = MoveTemp(value);
		}
		else
		{
			Nesting.Last().Value->Add(MoveTemp(value), MoveTemp(NextKey));
		}
		NextKey.Reset();
		return true;
	}

	bool Open(FContentValue::EKind kind)
	{
		if (IsReopening())
		{
			return true;
		}
		if (Nesting.Num() == MaxDepth)
		{
			ProblemPlace = Start + Stream->Tell();
			Problem = TEXT("too many nested brackets");
			return false;
		}
		FContentValue* const parent = Nesting.IsEmpty() ? nullptr : Nesting.Last().Value;
		Add(FContentValue(kind));
		Nesting.Add({parent ? &parent->Elements.Last() : &Root});
		return true;
	}

	bool Close()
	{
		const FLevel closed = Nesting.Pop(false);
		closed.Value->Elements.RemoveAll([](const FContentValue& element) { return element.Line == DroppedLine; });
		RootIndent = Nesting.IsEmpty() ? closed.Indent : RootIndent;
		return true;
	}

	const char* const Text;
	const SIZE_T Size;
	bool bMends = false;

	/** Objects and lists that are not closed yet, the outermost first. */
	TArray<FLevel> Nesting;
	int32 RootIndent = INDEX_NONE;
	FString NextKey;
	bool bIsRepeated = false;
	/** Error message if this class has stopped the JSON reader. Empty if the JSON reader itself has found the error. */
	FString Problem;
	SIZE_T ProblemPlace = 0;

	const rapidjson::MemoryStream* Stream = nullptr;
	/** Added to a position in Stream to get the position in Text. */
	SIZE_T Start = 0;
	int32 Reopened = 0;
	SIZE_T Counted = 0;
	int32 Line = 1;
};

FContentValue FContentValue::Parse(const TArray<uint8>& utf8, FContentErrors& errors)
{
	FContentParser plain(utf8);
	FContentParser mending(utf8);
	FContentParser& parser = plain.Run(false) ? plain : mending;
	if (&parser == &mending)
	{
		mending.Run(true);
	}
	for (const FContentParser::FMistake& mistake : parser.Mistakes)
	{
		errors.Add(mistake.Line, mistake.What);
	}
	return MoveTemp(parser.Root);
}
