#include "Serialization/JsonSerializer.h"

#include "Containers/StringConv.h"
#include "Math/Math.h"
#include "Misc/RapidJson.h"

using FEncoding = rapidjson::UTF16<TCHAR>;

/** Receives the events of the RapidJSON parser and creates the values from them. */
class FJsonTreeBuilder
{
public:
	TSharedPtr<FJsonValue> Root;

	bool Null() { return Add(MakeShared<FJsonValueNull>()); }
	bool Bool(bool value) { return Add(MakeShared<FJsonValueBoolean>(value)); }
	bool Int(int value) { return Double(value); }
	bool Uint(unsigned value) { return Double(value); }
	bool Int64(int64_t value) { return Double(double(value)); }
	bool Uint64(uint64_t value) { return Double(double(value)); }
	bool Double(double value) { return Add(MakeShared<FJsonValueNumber>(value)); }
	bool RawNumber(const TCHAR*, rapidjson::SizeType, bool) { return false; }
	bool String(const TCHAR* text, rapidjson::SizeType length, bool)
	{
		return Add(MakeShared<FJsonValueString>(FString(FStringView(text, int32(length)))));
	}
	bool Key(const TCHAR* text, rapidjson::SizeType length, bool)
	{
		Open.Last().NextKey = FString(FStringView(text, int32(length)));
		return true;
	}
	bool StartObject() { return Begin(MakeShared<FJsonObject>()); }
	bool StartArray() { return Begin(nullptr); }
	bool EndObject(rapidjson::SizeType) { return Add(MakeShared<FJsonValueObject>(Open.Pop().Object)); }
	bool EndArray(rapidjson::SizeType) { return Add(MakeShared<FJsonValueArray>(Open.Pop().Elements)); }

private:
	/** Object or array whose end has not been read yet. */
	struct FOpen
	{
		TSharedPtr<FJsonObject> Object;
		FJsonValue::FArray Elements;
		FString NextKey;
	};
	/** Maximum number of nested levels. It is limited because recursive functions may read the values, and the stack could overflow. */
	static constexpr int32 MaxDepth = 64;

	bool Begin(TSharedPtr<FJsonObject> object)
	{
		Open.Add({MoveTemp(object)});
		return Open.Num() <= MaxDepth;
	}
	bool Add(TSharedPtr<FJsonValue> value)
	{
		if (Open.IsEmpty())
		{
			Root = MoveTemp(value);
		}
		else if (Open.Last().Object)
		{
			Open.Last().Object->SetField(Open.Last().NextKey, MoveTemp(value));
		}
		else
		{
			Open.Last().Elements.Add(MoveTemp(value));
		}
		return true;
	}

	TArray<FOpen> Open;
};

bool FJsonSerializer::Deserialize(const TSharedRef<TJsonReader<>>& reader, TSharedPtr<FJsonValue>& outValue)
{
	using namespace rapidjson;
	GenericStringStream<FEncoding> stream(*reader->Text);
	FJsonTreeBuilder builder;
	GenericReader<FEncoding, FEncoding> parser;
	const ParseResult result = parser.Parse<kParseValidateEncodingFlag | kParseFullPrecisionFlag>(stream, builder);
	reader->ErrorMessage = result.IsError() ? FString(ANSI_TO_TCHAR(GetParseError_En(result.Code()))) : FString();
	outValue = result.IsError() ? nullptr : builder.Root;
	return outValue.IsValid();
}

bool FJsonSerializer::Deserialize(const TSharedRef<TJsonReader<>>& reader, TSharedPtr<FJsonObject>& outObject)
{
	TSharedPtr<FJsonValue> value;
	outObject = Deserialize(reader, value) ? value->GetObject() : nullptr;
	return outObject.IsValid();
}

// Conversion of JSON values to text

namespace
{
	struct FStringStream
	{
		using Ch = TCHAR;

		FString& Out;

		void Put(TCHAR character) { Out += character; }
		void Flush() {}
	};

	template <typename Writer>
	void WriteValue(const FJsonValue& value, Writer& writer)
	{
		switch (value.GetType())
		{
		case EJson::Null:
			writer.Null();
			break;
		case EJson::String:
		{
			FString text;
			value.TryGetString(text);
			writer.String(*text, rapidjson::SizeType(text.Len()));
			break;
		}
		case EJson::Number:
		{
			double number = 0;
			value.TryGetNumber(number);
			constexpr double exact = 1ll << 53;
			if (!FMath::IsFinite(number))
			{
				writer.Null();
			}
			else if (FMath::Abs(number) <= exact && number == double(int64(number)))
			{
				writer.Int64(int64(number));
			}
			else
			{
				writer.Double(number);
			}
			break;
		}
		case EJson::Boolean:
		{
			bool flag = false;
			value.TryGetBool(flag);
			writer.Bool(flag);
			break;
		}
		case EJson::Array:
			writer.StartArray();
			for (const TSharedPtr<FJsonValue>& element : *value.GetArray())
			{
				WriteValue(element ? *element : FJsonValueNull(), writer);
			}
			writer.EndArray();
			break;
		case EJson::Object:
			writer.StartObject();
			if (const TSharedPtr<FJsonObject> object = value.GetObject())
			{
				for (const auto& [name, member] : object->Values)
				{
					writer.Key(*name, rapidjson::SizeType(name.Len()));
					WriteValue(member ? *member : FJsonValueNull(), writer);
				}
			}
			writer.EndObject();
			break;
		}
	}
}

void FJsonSerializer::Write(const FJsonValue& value, FString& out, bool pretty)
{
	FStringStream stream{out};
	if (pretty)
	{
		rapidjson::PrettyWriter<FStringStream, FEncoding, FEncoding> writer(stream);
		writer.SetIndent('\t', 1);
		WriteValue(value, writer);
	}
	else
	{
		rapidjson::Writer<FStringStream, FEncoding, FEncoding> writer(stream);
		WriteValue(value, writer);
	}
}
