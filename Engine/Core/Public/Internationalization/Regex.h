#pragma once

#include "Containers/String.h"

struct URegularExpression;

/** A regular expression. A malformed one says so in the log and matches nothing. May be read on any thread. */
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

/** Walks through the places of a text that match a pattern. */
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
