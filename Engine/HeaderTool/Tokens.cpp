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

		/** Value of the condition of an `#if`. Unknown if only the compiler can evaluate the condition. */
		enum class Condition
		{
			False,
			True,
			Unknown,
		};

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
					if (!IsOff())
					{
						Header.Tokens.push_back(token);
					}
				}
				Header.Tokens.push_back({TokenKind::End, false, Line, {}});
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
					if (std::isspace(static_cast<unsigned char>(Text[At])) || (Text[At] == '\\' && Peek(1) == '\n'))
					{
						Step();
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
				Token token{TokenKind::Symbol, IsUndecided(), Line, {}};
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
					At = std::min(At + 1, Text.size());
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
				std::vector<Token> words;
				while (At < Text.size() && Text[At] != '\n')
				{
					if (Text[At] == '\\' && Peek(1) == '\n')
					{
						At += 2;
						++Line;
					}
					else if (Text[At] == '/' && (Peek(1) == '/' || Peek(1) == '*'))
					{
						SkipBlanks();
						if (Line != line && AtLineStart)
						{
							break;
						}
					}
					else if (std::isspace(static_cast<unsigned char>(Text[At])))
					{
						++At;
					}
					else
					{
						words.push_back(ReadToken());
					}
				}
				if (!words.empty())
				{
					Apply(words, line);
				}
			}

			void Apply(const std::vector<Token>& words, int line)
			{
				const std::string_view name = words[0].Text;
				if (name == "if" || name == "ifdef" || name == "ifndef")
				{
					Condition condition = Condition::Unknown;
					if (name == "if")
					{
						condition = Evaluate(words);
					}
					else if (name == "ifndef" && Header.Tokens.empty())
					{
						// An #ifndef before all other code is the include guard of the header.
						condition = Condition::True;
					}
					Blocks.push_back({condition, condition == Condition::True});
				}
				else if (name == "elif" && !Blocks.empty())
				{
					Block& block = Blocks.back();
					block.Now = block.Taken ? Condition::False : Evaluate(words);
					block.Taken |= block.Now == Condition::True;
				}
				else if (name == "else" && !Blocks.empty())
				{
					Block& block = Blocks.back();
					block.Now = block.Taken                       ? Condition::False
								: block.Now == Condition::Unknown ? Condition::Unknown
																  : Condition::True;
				}
				else if (name == "endif" && !Blocks.empty())
				{
					Blocks.pop_back();
				}
				else if (name == "include" && words.size() > 1 && words[1].Kind == TokenKind::Text && !IsOff())
				{
					Header.Includes.push_back({words[1].Text.substr(1, words[1].Text.size() - 2), line});
				}
			}

			/** Returns the result of an `#if` condition if it is the same in every build, otherwise Unknown. */
			static Condition Evaluate(const std::vector<Token>& words)
			{
				size_t at = 1;
				bool negated = false;
				for (; at < words.size() && words[at].Is("!"); ++at)
				{
					negated = !negated;
				}
				if (at + 1 != words.size())
				{
					return Condition::Unknown;
				}
				const std::string_view word = words[at].Text;
				const bool off = word == "0" || word == "CPP" || word == "WITH_EDITOR" || word == "WITH_EDITORONLY_DATA";
				if (!off && word != "1")
				{
					return Condition::Unknown;
				}
				return off == negated ? Condition::True : Condition::False;
			}

			bool IsOff() const { return HasBlock(Condition::False); }
			bool IsUndecided() const { return HasBlock(Condition::Unknown); }
			bool HasBlock(Condition condition) const
			{
				for (const Block& block : Blocks)
				{
					if (block.Now == condition)
					{
						return true;
					}
				}
				return false;
			}

			struct Block
			{
				Condition Now;
				/** True after a branch whose condition is true in every build, such as `#if 1`. The branches after it are skipped. */
				bool Taken;
			};

			std::string_view Text;
			size_t At = 0;
			int Line = 1;
			bool AtLineStart = true;
			std::vector<Block> Blocks;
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
