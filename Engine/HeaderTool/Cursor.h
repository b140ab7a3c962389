#pragma once

#include "Problems.h"
#include "Tokens.h"

#include <algorithm>

namespace HeaderTool
{
	/** Thrown when a declaration cannot be read, after this was reported. Reading continues behind the declaration. */
	struct Unreadable
	{
	};

	/** Cursor over the tokens of a header. Base of all classes that read tokens. */
	class Cursor
	{
	protected:
		Cursor(std::string_view text, const std::string& path, Problems& problems)
			: Source(Tokenize(text)), Path(path), Found(problems)
		{
		}

		const Token& Now(size_t ahead = 0) const { return Source.Tokens[std::min(At + ahead, Source.Tokens.size() - 1)]; }
		bool Is(std::string_view text, size_t ahead = 0) const { return Now(ahead).Text == text; }
		/** Returns the token that is `back` positions before the current one, or an End token. */
		const Token& Before(size_t back = 1) const { return back <= At ? Source.Tokens[At - back] : Source.Tokens.back(); }
		bool Take(std::string_view text)
		{
			const bool found = Is(text);
			At += found;
			return found;
		}
		void Expect(std::string_view text)
		{
			if (!Take(text))
			{
				Fail("expected '" + std::string(text) + "' before " + DescribeNow());
			}
		}
		std::string_view TakeWord(std::string_view what)
		{
			if (Now().Kind != TokenKind::Word)
			{
				Fail("expected " + std::string(what) + " before " + DescribeNow());
			}
			return Source.Tokens[At++].Text;
		}

		std::string DescribeNow() const
		{
			return Now().Kind == TokenKind::End ? "the end of the file" : "'" + std::string(Now().Text) + "'";
		}

		void Report(int line, std::string text) { Found.push_back({Path, line, std::move(text)}); }
		[[noreturn]] void Fail(std::string text)
		{
			Report(Now().Line, std::move(text));
			throw Unreadable();
		}

		/** Skips everything from an opening bracket to its closing bracket. */
		void SkipBrackets()
		{
			int depth = 0;
			do
			{
				depth += Is("(") || Is("{") || Is("[");
				depth -= Is(")") || Is("}") || Is("]");
				++At;
			} while (depth > 0 && Now().Kind != TokenKind::End);
		}

		/** Returns the text from token `first` up to token `end`, which is not included. */
		std::string_view Between(size_t first, size_t end) const
		{
			if (first >= end)
			{
				return {};
			}
			const std::string_view last = Source.Tokens[end - 1].Text;
			const char* const start = Source.Tokens[first].Text.data();
			return {start, size_t(last.data() + last.size() - start)};
		}

		const TokenizedHeader Source;
		size_t At = 0;

	private:
		const std::string& Path;
		Problems& Found;
	};
}
