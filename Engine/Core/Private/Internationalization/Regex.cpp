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
	// Passes the member Input instead of the parameter, because ICU does not copy the text and needs it later.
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
