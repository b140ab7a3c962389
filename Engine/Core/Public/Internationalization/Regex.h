#pragma once

#include "Containers/String.h"

struct URegularExpression;

/** Regular expression. An invalid pattern is reported in the log and matches nothing. Any thread may read it. */
class ENGINE_API FRegexPattern
{
public:
	explicit FRegexPattern(const FString& source);
	FRegexPattern(const FRegexPattern& other);
	FRegexPattern& operator=(const FRegexPattern&) = delete;
	~FRegexPattern();

private:
	URegularExpression* Expression;
	friend class FRegexMatcher;
};

/** Iterates over the matches of a pattern in a text. */
class ENGINE_API FRegexMatcher
{
public:
	FRegexMatcher(const FRegexPattern& pattern, const FString& input);
	FRegexMatcher(const FRegexMatcher&) = delete;
	FRegexMatcher& operator=(const FRegexMatcher&) = delete;
	~FRegexMatcher();

	bool FindNext();

private:
	FString Input;
	URegularExpression* Expression;
};
