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

	/** A piece of C++ text. Views into the header, which must outlive it. */
	struct Token
	{
		TokenKind Kind = TokenKind::End;
		/** Stands in an `#if` that only the compiler can decide. */
		bool Undecided = false;
		int Line = 0;
		std::string_view Text;

		bool Is(std::string_view text) const { return Text == text; }
		/** UCLASS, UPROPERTY and the like. */
		bool IsMark() const;
	};

	struct Include
	{
		std::string_view Path;
		int Line;
	};

	/** A header without comments, directives and the blocks that directives switch off. Ends with an End token. */
	struct TokenizedHeader
	{
		std::vector<Token> Tokens;
		std::vector<Include> Includes;
	};

	TokenizedHeader Tokenize(std::string_view text);
}
