#include "Tokens.h"

#include <algorithm>
#include <cctype>

namespace HeaderTool
{
	namespace
	{
		bool IsWordCharacter(char c)
		{
			return std::isalnum(static_cast<unsigned char>(c)) || c == '_';
		}

		class Tokenizer
		{
		public:
			explicit Tokenizer(std::string_view text) : Text(text) { Header.Tokens.reserve(text.size() / 6); }

			TokenizedHeader Run()
			{
				while (SkipBlanks())
				{
					if (Text[At] == '#' && AtLineStart)
					{
						ReadDirective();
						continue;
					}
					AtLineStart = false;
					const Token token = ReadToken();
					if (!IsSkipped())
					{
						Header.Tokens.push_back(token);
					}
					else if (token.IsMark())
					{
						Header.SkippedMarks.push_back(token);
					}
				}
				Header.Tokens.push_back({TokenKind::End, Line, {}});
				return std::move(Header);
			}

		private:
			char Peek(size_t ahead = 0) const { return At + ahead < Text.size() ? Text[At + ahead] : '\0'; }

			void Step()
			{
				if (Text[At] == '\n')
				{
					++Line;
					AtLineStart = true;
				}
				++At;
			}

			/** Skips blanks and comments. Returns false at the end of the text. */
			bool SkipBlanks()
			{
				while (At < Text.size())
				{
					if (std::isspace(static_cast<unsigned char>(Text[At])))
					{
						Step();
					}
					else if (Text[At] == '\\' && Peek(1) == '\n')
					{
						At += 2;
						++Line;
					}
					else if (Text[At] == '/' && Peek(1) == '/')
					{
						At = std::min(Text.find('\n', At), Text.size());
					}
					else if (Text[At] == '/' && Peek(1) == '*')
					{
						const size_t end = std::min(Text.find("*/", At + 2), Text.size() - 2) + 2;
						while (At < end)
						{
							Step();
						}
					}
					else
					{
						return true;
					}
				}
				return false;
			}

			Token ReadToken()
			{
				Token token{TokenKind::Symbol, Line, {}};
				const size_t start = At;
				const char first = Text[At];
				if (std::isdigit(static_cast<unsigned char>(first)) ||
					(first == '.' && std::isdigit(static_cast<unsigned char>(Peek(1)))))
				{
					token.Kind = TokenKind::Number;
					while (IsWordCharacter(Peek()) || Peek() == '.' || Peek() == '\'' || IsExponentSign(start))
					{
						++At;
					}
				}
				else if (IsWordCharacter(first))
				{
					token.Kind = TokenKind::Word;
					while (IsWordCharacter(Peek()))
					{
						++At;
					}
					if (Peek() == '"' && Text[At - 1] == 'R')
					{
						token.Kind = TokenKind::Text;
						SkipRawString();
					}
				}
				else if (first == '"' || first == '\'')
				{
					token.Kind = TokenKind::Text;
					for (++At; At < Text.size() && Text[At] != first && Text[At] != '\n'; ++At)
					{
						At += Text[At] == '\\';
					}
					// Does not skip the line end after a single apostrophe, as in "#error Don't".
					At = std::min(At, Text.size());
					At += Peek() == first;
				}
				else
				{
					At += first == ':' && Peek(1) == ':' ? 2 : 1;
				}
				token.Text = Text.substr(start, At - start);
				return token;
			}

			bool IsExponentSign(size_t start) const
			{
				const bool hexadecimal = Text.substr(start, 2) == "0x" || Text.substr(start, 2) == "0X";
				const char before = Text[At - 1];
				const bool exponent = hexadecimal ? before == 'p' || before == 'P' : before == 'e' || before == 'E';
				return At > start && exponent && (Peek() == '+' || Peek() == '-');
			}

			/** Skips a raw string: R"mark(...)mark" */
			void SkipRawString()
			{
				const size_t open = std::min(Text.find('(', At), Text.size());
				const std::string close = ")" + std::string(Text.substr(At + 1, open - At - 1)) + "\"";
				const size_t end = std::min(Text.find(close, open), Text.size() - close.size()) + close.size();
				while (At < end)
				{
					Step();
				}
			}

			/** Reads one line that begins with '#', including its continuation lines. */
			void ReadDirective()
			{
				const int line = Line;
				++At;
				AtLineStart = false;
				std::vector<Token> words;
				while (SkipBlanks() && !AtLineStart)
				{
					words.push_back(ReadToken());
				}
				const std::string_view name = words.empty() ? std::string_view() : words[0].Text;
				if (name == "if" || name == "ifdef" || name == "ifndef")
				{
					BlocksRead.push_back(words.size() == 3 && words[1].Is("!") && words[2].Is("CPP"));
				}
				else if ((name == "elif" || name == "else") && !BlocksRead.empty())
				{
					BlocksRead.back() = false;
				}
				else if (name == "endif" && !BlocksRead.empty())
				{
					BlocksRead.pop_back();
				}
				else if (name == "include" && words.size() > 1 && words[1].Kind == TokenKind::Text && !IsSkipped())
				{
					Header.Includes.push_back({words[1].Text.substr(1, words[1].Text.size() - 2), line});
				}
			}

			bool IsSkipped() const { return std::find(BlocksRead.begin(), BlocksRead.end(), false) != BlocksRead.end(); }

			std::string_view Text;
			size_t At = 0;
			int Line = 1;
			bool AtLineStart = true;
			/** One value for each `#if` around the current position: true for `#if !CPP`, false if the block is skipped. */
			std::vector<bool> BlocksRead;
			TokenizedHeader Header;
		};
	}

	bool Token::IsMark() const
	{
		static constexpr std::string_view marks[] = {
			"UCLASS", "USTRUCT", "UENUM", "UINTERFACE", "UFUNCTION", "UPROPERTY", "GENERATED_BODY"};
		return Kind == TokenKind::Word && std::find(std::begin(marks), std::end(marks), Text) != std::end(marks);
	}

	TokenizedHeader Tokenize(std::string_view text)
	{
		return Tokenizer(text).Run();
	}
}
