#include "Internationalization/Text.h"

#include "Internationalization/Internationalization.h"
#include "Internationalization/TextData.h"

FText::FText(const FText& other) : Data(other.Data)
{
	if (Data)
	{
		Data->AddReference();
	}
}

FText& FText::operator=(const FText& other)
{
	return *this = FText(other);
}

FText& FText::operator=(FText&& other) noexcept
{
	Swap(Data, other.Data);
	return *this;
}

FText::~FText()
{
	if (Data)
	{
		Data->Release();
	}
}

const FText& FText::GetEmpty()
{
	static const FText empty;
	return empty;
}

FText FText::FromString(FString text)
{
	return text.IsEmpty() ? FText() : FText(new FTextString(ETextSource::String, MoveTemp(text)));
}

FText FText::FromName(const FName& name)
{
	return FromString(name.ToString());
}

FText FText::AsCultureInvariant(FString text)
{
	return text.IsEmpty() ? FText() : FText(new FTextString(ETextSource::Invariant, MoveTemp(text)));
}

FText FText::FromStringTable(const FName& tableId, const FString& key, EStringTableLoadingPolicy policy)
{
	return FText(new FTextTableEntry(tableId, key, policy));
}

FText FText::FromLiteral(const TCHAR* textNamespace, const TCHAR* key, const TCHAR* source)
{
	return FText(new FTextLiteral(textNamespace, key, source));
}

FText FText::AsNumber(int64 number)
{
	return FText(new FTextNumber(number));
}

FText FText::AsNumber(double number)
{
	return FText(new FTextNumber(number));
}

FText FText::Format(const FText& pattern, const FFormatNamedArguments& namedArguments)
{
	TArray<FTextPattern::FArgument> list;
	for (const auto& [name, value] : namedArguments)
	{
		list.Add({name, value});
	}
	return FText(new FTextPattern(pattern, MoveTemp(list)));
}

FText FText::Format(const FText& pattern, const FFormatOrderedArguments& arguments)
{
	TArray<FTextPattern::FArgument> list;
	for (const FText& value : arguments)
	{
		list.Add({FString(), value});
	}
	return FText(new FTextPattern(pattern, MoveTemp(list)));
}

const FString& FText::ToString() const
{
	static const FString nothing;
	return Data ? Data->GetDisplayString() : nothing;
}

FString FText::BuildSourceString() const
{
	return Data ? Data->BuildSourceString() : FString();
}

FString FText::GetSourceReference() const
{
	return Data ? Data->GetSourceReference() : FString();
}

bool FText::IsFormatted() const
{
	return Data && Data->GetSource() == ETextSource::Pattern;
}

int32 FText::CompareTo(const FText& other) const
{
	return FInternationalization::Get().GetCurrentCulture()->Compare(ToString(), other.ToString(), ESearchCase::CaseSensitive);
}

int32 FText::CompareToCaseIgnored(const FText& other) const
{
	return FInternationalization::Get().GetCurrentCulture()->Compare(ToString(), other.ToString(), ESearchCase::IgnoreCase);
}

bool FText::IdenticalTo(const FText& other) const
{
	return Data == other.Data ||
		   (Data && other.Data && Data->GetSource() == other.Data->GetSource() && Data->IsIdentical(*other.Data));
}

FText FText::ToLower() const
{
	return FromString(FInternationalization::Get().GetCurrentCulture()->ToLower(ToString()));
}

FText FText::ToUpper() const
{
	return FromString(FInternationalization::Get().GetCurrentCulture()->ToUpper(ToString()));
}
