#pragma once

#include "Problems.h"

#include <string_view>
#include <vector>

namespace HeaderTool
{
	enum class TokenKind : unsigned char
	{
		End,
		Word,
		Number,
		/** A string or character literal with its quotes. */
		Text,
		/** One character, or "::". */
		Symbol,
	};

	/** Token of a header file. Points into the file's text, which must outlive the token. */
	struct Token
	{
		TokenKind Kind = TokenKind::End;
		int Line = 0;
		std::string_view Text;

		bool Is(std::string_view text) const { return Text == text; }
		/** Returns true for UCLASS, UPROPERTY and similar macros. */
		bool IsMark() const;
	};

	struct Include
	{
		std::string_view Path;
		int Line;
	};

	/** Tokens of a header, without comments and directives. Blocks with a condition are skipped, except for `#if !CPP`. */
	struct TokenizedHeader
	{
		/** The last one is an End token. */
		std::vector<Token> Tokens;
		/** UCLASS, UPROPERTY and similar macros in skipped `#if` blocks. The parser reports them as mistakes. */
		std::vector<Token> SkippedMarks;
		std::vector<Include> Includes;
	};

	TokenizedHeader Tokenize(std::string_view text);
}
