#include "Internationalization/TextData.h"

#include "Internationalization/Internationalization.h"
#include "Internationalization/StringTable.h"
#include "Internationalization/TextRevision.h"
#include "Misc/StringBuilder.h"

static FString MakeReference(const TCHAR* macro, std::initializer_list<FString> parts)
{
	TArray<FString> quoted;
	for (const FString& part : parts)
	{
		quoted.Add(TEXT("\"") + part.ReplaceCharWithEscapedChar() + TEXT("\""));
	}
	return FString(macro) + TEXT("(") + FString::Join(quoted, TEXT(", ")) + TEXT(")");
}

bool FTextString::IsIdentical(const FTextData& other) const
{
	return Words.Equals(static_cast<const FTextString&>(other).Words);
}

bool FTextLiteral::IsIdentical(const FTextData& other) const
{
	const FTextLiteral& literal = static_cast<const FTextLiteral&>(other);
	return Key.Equals(literal.Key) && Namespace.Equals(literal.Namespace) && Words.Equals(literal.Words);
}

FString FTextLiteral::GetSourceReference() const
{
	return MakeReference(TEXT("NSLOCTEXT"), {Namespace, Key, Words});
}

FTextBuilt::~FTextBuilt()
{
	for (const FVersion* version = Newest.Load(EMemoryOrder::Acquire); version;)
	{
		const FVersion* const older = version->Older;
		delete version;
		version = older;
	}
}

const FString& FTextBuilt::GetDisplayString() const
{
	FVersion* newest = Newest.Load(EMemoryOrder::Acquire);
	const uint32 revision = GTextRevision.Load(EMemoryOrder::Acquire);
	if (!newest || newest->Revision != revision)
	{
		FVersion* const built = new FVersion{Build(), revision, newest};
		while (!Newest.CompareExchange(built->Older, built, EMemoryOrder::AcquireRelease))
		{
		}
		newest = built;
	}
	return newest->Words;
}

bool FTextTableEntry::IsIdentical(const FTextData& other) const
{
	const FTextTableEntry& entry = static_cast<const FTextTableEntry&>(other);
	return TableId == entry.TableId && Key == entry.Key;
}

FString FTextTableEntry::GetSourceReference() const
{
	return MakeReference(TEXT("LOCTABLE"), {TableId.ToString(), Key});
}

FString FTextTableEntry::Build() const
{
	FString words;
	if (!FStringTableRegistry::Get().FindEntry(TableId, Key, Policy, words))
	{
		words = FString::Printf(TEXT("<%s: %s is missing>"), *TableId.ToString(), *Key);
	}
	return words;
}

bool FTextPattern::IsIdentical(const FTextData& other) const
{
	const FTextPattern& pattern = static_cast<const FTextPattern&>(other);
	bool same = Pattern.IdenticalTo(pattern.Pattern) && Arguments.Num() == pattern.Arguments.Num();
	for (int32 index = 0; same && index < Arguments.Num(); ++index)
	{
		same = Arguments[index].Name == pattern.Arguments[index].Name &&
			   Arguments[index].Value.IdenticalTo(pattern.Arguments[index].Value);
	}
	return same;
}

int32 FTextPattern::FindArgument(const FString& place) const
{
	if (place.IsNumeric())
	{
		const int32 index = FCString::Atoi(*place);
		if (Arguments.IsValidIndex(index) && Arguments[index].Name.IsEmpty())
		{
			return index;
		}
	}
	return place.IsEmpty() ? INDEX_NONE
						   : Arguments.IndexOfByPredicate([&place](const FArgument& argument) { return argument.Name == place; });
}

FString FTextPattern::Fill(const FString& pattern, const TArray<FString>& words) const
{
	// Limits the length of the result. Patterns can come from clients, and nested patterns could multiply their arguments endlessly.
	constexpr int32 longest = 1 << 18;
	TStringBuilder<512> filled;
	FStringView rest(pattern);
	for (int32 open; rest.FindChar('{', open) && filled.Len() < longest;)
	{
		filled.Append(rest.Left(open));
		rest = rest.Mid(open + 1);
		int32 length = 0;
		while (length < rest.Len() && rest[length] != '{' && rest[length] != '}')
		{
			++length;
		}
		const bool isClosed = length < rest.Len() && rest[length] == '}';
		const int32 argument = isClosed ? FindArgument(FString(rest.Left(length))) : INDEX_NONE;
		if (argument != INDEX_NONE)
		{
			filled.Append(words[argument]);
			rest = rest.Mid(length + 1);
		}
		else
		{
			// The bracket does not begin a placeholder, so it is copied like any other character.
			filled.AppendChar('{');
		}
	}
	filled.Append(rest);
	return FString(filled.ToView().Left(longest));
}

FString FTextPattern::Build() const
{
	TArray<FString> words;
	for (const FArgument& argument : Arguments)
	{
		words.Add(argument.Value.ToString());
	}
	return Fill(Pattern.ToString(), words);
}

FString FTextPattern::BuildSourceString() const
{
	TArray<FString> words;
	for (const FArgument& argument : Arguments)
	{
		words.Add(argument.Value.BuildSourceString());
	}
	return Fill(Pattern.BuildSourceString(), words);
}

bool FTextNumber::IsIdentical(const FTextData& other) const
{
	const FTextNumber& number = static_cast<const FTextNumber&>(other);
	return Whole == number.Whole && Real == number.Real;
}

FString FTextNumber::Build() const
{
	const FCulture* const culture = FInternationalization::Get().GetCurrentCulture();
	return Source == ETextSource::Integer ? culture->FormatNumber(Whole) : culture->FormatNumber(Real);
}

FString FTextNumber::BuildSourceString() const
{
	return Source == ETextSource::Integer ? LexToString(Whole) : FString::SanitizeFloat(Real, 0);
}
