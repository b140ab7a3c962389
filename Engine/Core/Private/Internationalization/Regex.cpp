#include "Internationalization/Regex.h"

#include "Logging/LogMacros.h"

#include <unicode/uregex.h>

namespace
{
	URegularExpression* Clone(const URegularExpression* expression)
	{
		UErrorCode status = U_ZERO_ERROR;
		return expression ? uregex_clone(expression, &status) : nullptr;
	}
}

FRegexPattern::FRegexPattern(const FString& source)
{
	UErrorCode status = U_ZERO_ERROR;
	Expression = uregex_open(*source, source.Len(), 0, nullptr, &status);
	if (U_FAILURE(status))
	{
		UE_LOG(LogCore, Error, TEXT("The regular expression \"%s\" is malformed (%hs)"), *source, u_errorName(status));
	}
}

FRegexPattern::FRegexPattern(const FRegexPattern& other) : Expression(Clone(other.Expression)) {}

FRegexPattern::~FRegexPattern()
{
	uregex_close(Expression);
}

FRegexMatcher::FRegexMatcher(const FRegexPattern& pattern, const FString& input)
	: Input(input), Expression(Clone(pattern.Expression))
{
	// The expression reads the input where it stands.
	UErrorCode status = U_ZERO_ERROR;
	uregex_setText(Expression, *Input, Input.Len(), &status);
}

FRegexMatcher::~FRegexMatcher()
{
	uregex_close(Expression);
}

bool FRegexMatcher::FindNext()
{
	UErrorCode status = U_ZERO_ERROR;
	return uregex_findNext(Expression, &status) && U_SUCCESS(status);
}

int32 FRegexMatcher::GetMatchBeginning() const
{
	UErrorCode status = U_ZERO_ERROR;
	const int32 place = uregex_start(Expression, 0, &status);
	return U_SUCCESS(status) ? place : INDEX_NONE;
}

int32 FRegexMatcher::GetMatchEnding() const
{
	UErrorCode status = U_ZERO_ERROR;
	const int32 place = uregex_end(Expression, 0, &status);
	return U_SUCCESS(status) ? place : INDEX_NONE;
}

FString FRegexMatcher::GetCaptureGroup(int32 index) const
{
	UErrorCode status = U_ZERO_ERROR;
	const int32 start = uregex_start(Expression, index, &status);
	const int32 end = uregex_end(Expression, index, &status);
	return U_SUCCESS(status) && start != INDEX_NONE ? Input.Mid(start, end - start) : FString();
}
