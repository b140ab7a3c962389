#pragma once

#include "Containers/String.h"

/** A regular expression. One that is malformed matches nothing, and says so in the log. */
class ENGINE_API FRegexPattern
{
public:
	explicit FRegexPattern(const FString& source);
	FRegexPattern(const FRegexPattern& other);
	FRegexPattern& operator=(const FRegexPattern& other) = delete;
	~FRegexPattern();

private:
	class FCompiled;
	FCompiled* Compiled;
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
	/** Of the match found last. */
	int32 GetMatchBeginning() const;
	int32 GetMatchEnding() const;
	FString GetCaptureGroup(int32 index) const;

private:
	class FState;
	FState* State;
};
