#include "Internationalization/Internationalization.h"

#include "Containers/StringConv.h"
#include "Internationalization/TextRevision.h"
#include "Templates/Utility.h"

#include <cstring>
#include <unicode/ucol.h>
#include <unicode/uloc.h>
#include <unicode/unumberformatter.h>
#include <unicode/ustring.h>

namespace
{
	UCollator* OpenCollator(const ANSICHAR* locale, UColAttributeValue strength)
	{
		UErrorCode status = U_ZERO_ERROR;
		UCollator* const collator = ucol_open(locale, &status);
		checkf(U_SUCCESS(status), TEXT("The order of texts in %hs is missing (%hs)"), locale, u_errorName(status));
		ucol_setStrength(collator, strength);
		return collator;
	}

	/** Returns the canonical name of a culture. Returns an empty string if ICU does not support the culture. */
	FString FindCulture(const FString& name)
	{
		ANSICHAR canonical[ULOC_FULLNAME_CAPACITY];
		UErrorCode status = U_ZERO_ERROR;
		uloc_canonicalize(TCHAR_TO_UTF8(name), canonical, sizeof(canonical), &status);
		UEnumeration* const available = uloc_openAvailableByType(ULOC_AVAILABLE_WITH_LEGACY_ALIASES, &status);
		bool known = false;
		while (const ANSICHAR* const locale = known ? nullptr : uenum_next(available, nullptr, &status))
		{
			known = std::strcmp(locale, canonical) == 0;
		}
		uenum_close(available);
		return known ? FString(canonical).Replace(TEXT("_"), TEXT("-")) : FString();
	}

	using FConvertCase = int32_t (*)(UChar*, int32_t, const UChar*, int32_t, const char*, UErrorCode*);
	FString ConvertCase(FConvertCase convert, const FString& text, const FString& culture)
	{
		// Changing the case may turn one character into up to three.
		TStringBuilder<512> converted;
		const int32 capacity = text.Len() * 3;
		UErrorCode status = U_ZERO_ERROR;
		TCHAR* const start = converted.Extend(capacity);
		const int32 length = convert(start, capacity, *text, text.Len(), TCHAR_TO_UTF8(culture), &status);
		return U_SUCCESS(status) ? FString(converted.ToView().Left(length)) : text;
	}

	/** Returns the text that an ICU number formatter writes. */
	template <typename Format>
	FString FormatInto(const Format& format)
	{
		UErrorCode status = U_ZERO_ERROR;
		UFormattedNumber* const result = unumf_openResult(&status);
		format(result, &status);
		TCHAR text[512];
		const int32 length = unumf_resultToString(result, text, UE_ARRAY_COUNT(text), &status);
		unumf_closeResult(result);
		return U_SUCCESS(status) ? FString(FStringView(text, length)) : FString();
	}
}

FCulture::FCulture(const FString& name) : Name(name)
{
	const FTCHARToUTF8 locale(Name);
	Collator = OpenCollator(locale.Get(), UCOL_TERTIARY);
	CaselessCollator = OpenCollator(locale.Get(), UCOL_SECONDARY);
	UErrorCode status = U_ZERO_ERROR;
	Numbers = unumf_openForSkeletonAndLocale(TEXT(".###"), -1, locale.Get(), &status);
	checkf(U_SUCCESS(status), TEXT("The form of numbers in %s is missing (%hs)"), *Name, u_errorName(status));
}

int32 FCulture::Compare(FStringView a, FStringView b, ESearchCase searchCase) const
{
	const UCollator* const collator = searchCase == ESearchCase::CaseSensitive ? Collator : CaselessCollator;
	return ucol_strcoll(collator, a.GetData(), a.Len(), b.GetData(), b.Len());
}

FString FCulture::ToLower(const FString& text) const
{
	return ConvertCase(u_strToLower, text, Name);
}

FString FCulture::ToUpper(const FString& text) const
{
	return ConvertCase(u_strToUpper, text, Name);
}

FString FCulture::FormatNumber(int64 number) const
{
	return FormatInto([&](UFormattedNumber* result, UErrorCode* status) { unumf_formatInt(Numbers, number, result, status); });
}

FString FCulture::FormatNumber(double number) const
{
	return FormatInto([&](UFormattedNumber* result, UErrorCode* status) { unumf_formatDouble(Numbers, number, result, status); });
}

FInternationalization& FInternationalization::Get()
{
	static FInternationalization& instance = *new FInternationalization;
	return instance;
}

FInternationalization::FInternationalization()
{
	// Removes "_POSIX", because numbers in POSIX locales have no digit groups.
	const FString machine = FindCulture(FString(uloc_getDefault()).Replace(TEXT("_POSIX"), TEXT("")));
	Default = FindOrOpen(machine.IsEmpty() ? TEXT("en") : machine);
	Current = Default;
}

bool FInternationalization::SetCurrentCulture(const FString& name)
{
	const FString known = FindCulture(name);
	if (known.IsEmpty())
	{
		return false;
	}
	Current = FindOrOpen(known);
	++GTextRevision;
	return true;
}

const FCulture* FInternationalization::FindOrOpen(const FString& name)
{
	const FCulture* const* const found =
		Cultures.FindByPredicate([&name](const FCulture* culture) { return culture->GetName() == name; });
	return found ? *found : Cultures.Add_GetRef(new FCulture(name));
}
