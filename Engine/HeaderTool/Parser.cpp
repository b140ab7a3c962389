#include "Parser.h"

#include "Tokens.h"

#include <algorithm>
#include <cstring>

namespace HeaderTool
{
	namespace
	{
		/** The marks, which may not stand where they are only seen by chance. */
		bool IsMark(const Token& token)
		{
			static constexpr std::string_view marks[] = {
				"UCLASS", "USTRUCT", "UENUM", "UINTERFACE", "UFUNCTION", "UPROPERTY", "GENERATED_BODY"};
			return token.Kind == TokenKind::Word && std::find(std::begin(marks), std::end(marks), token.Text) != std::end(marks);
		}

		bool EndsWith(std::string_view text, std::string_view end)
		{
			return text.size() >= end.size() && text.substr(text.size() - end.size()) == end;
		}

		/** Thrown out of a declaration that cannot be read; reading goes on behind it. */
		struct Unreadable
		{
		};

		class Parser
		{
		public:
			Parser(Header& header, Problems& problems) : Result(header), Found(problems), Source(Tokenize(header.Text)) {}

			void Run()
			{
				for (const Token& token : Source.Tokens)
				{
					if (token.Undecided && IsMark(token))
					{
						Report(token.Line,
							std::string(token.Text) +
								" stands inside an #if that only the compiler can decide; move it out (only 0, 1, CPP and "
								"WITH_EDITOR are known here)");
					}
				}
				while (Now().Kind != TokenKind::End)
				{
					try
					{
						ReadTopLevel();
					}
					catch (Unreadable)
					{
						SkipDeclaration();
					}
				}
				CheckIncludes();
			}

		private:
			// Reading tokens.

			const Token& Now(size_t ahead = 0) const { return Source.Tokens[std::min(At + ahead, Source.Tokens.size() - 1)]; }
			bool Is(std::string_view text, size_t ahead = 0) const { return Now(ahead).Text == text; }
			/** The token so many places back; an End token before the first. */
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
					Fail("expected '" + std::string(text) + "' before '" + std::string(Now().Text) + "'");
				}
			}
			std::string_view TakeWord(std::string_view what)
			{
				if (Now().Kind != TokenKind::Word)
				{
					Fail("expected " + std::string(what) + " before '" + std::string(Now().Text) + "'");
				}
				return Source.Tokens[At++].Text;
			}

			void Report(int line, std::string text) { Found.push_back({Result.Path, line, std::move(text)}); }
			[[noreturn]] void Fail(std::string text)
			{
				Report(Now().Line, std::move(text));
				throw Unreadable();
			}

			/** From an opening bracket to behind its closing one. */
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

			/** The text from one token up to another. */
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

			/**
			 * Skips a declaration without marks, its body included, and notes the functions it declares. Stops before a mark, since
			 * macros without semicolon look like the beginning of what follows them.
			 */
			void SkipDeclaration(Type* owner = nullptr)
			{
				const bool isType = Is("class") || Is("struct") || Is("union") || Is("enum");
				const size_t start = At;
				bool initializers = false;
				std::string_view function;
				while (Now().Kind != TokenKind::End && !Is("}") && !(At > start && (IsMark(Now()) || IsAccessLabel())))
				{
					if (Take(";"))
					{
						return;
					}
					if (Is("{"))
					{
						SkipBrackets();
						if (!isType && !(initializers && (Is(",") || Is("{"))))
						{
							Take(";");
							return;
						}
					}
					else if (Is("("))
					{
						if (owner && At > start && Before().Kind == TokenKind::Word && function.empty())
						{
							function = Before().Text;
							NoteFunction(*owner);
						}
						SkipBrackets();
						initializers |= Is(":");
					}
					else
					{
						if (owner && !function.empty())
						{
							CheckPure(*owner, function);
						}
						++At;
					}
				}
				At += At == start;
			}

			/** Abstract classes have a default object too, so each function needs a body. */
			void CheckPure(const Type& type, std::string_view function)
			{
				if (type.Kind == TypeKind::Class && Is("=") && Is("0", 1) && Is(";", 2))
				{
					Report(Now().Line, "a reflected class cannot leave " + std::string(function) +
										   " without body; write PURE_VIRTUAL(" + std::string(type.Name) +
										   "::" + std::string(function) + ", return ...;) for '= 0'");
				}
			}

			/** The parser stands at the bracket behind a function's name. */
			void NoteFunction(Type& owner)
			{
				const std::string_view name = Before().Text;
				if (name != owner.Name)
				{
					owner.DeclaredFunctions.push_back(name);
					return;
				}
				if (Before(2).Is("~"))
				{
					return;
				}
				size_t parameter = At + 1;
				parameter += Source.Tokens[parameter].Is("const");
				const bool initializer = Source.Tokens[parameter].Is("FObjectInitializer");
				const bool copies = Source.Tokens[parameter].Is(owner.Name);
				if (initializer)
				{
					owner.Constructor = ConstructorKind::WithInitializer;
				}
				else if (!copies && owner.Constructor == ConstructorKind::None)
				{
					owner.Constructor = ConstructorKind::Plain;
				}
			}

			// Marks and what follows them.

			void ReadTopLevel()
			{
				const Token& first = Now();
				if (Is("UCLASS") || Is("USTRUCT") || Is("UINTERFACE"))
				{
					ReadMarkedType();
				}
				else if (Is("UENUM"))
				{
					ReadEnum();
				}
				else if (first.Text.substr(0, 16) == "DECLARE_DYNAMIC_")
				{
					ReadDelegate();
				}
				else if (Is("UPROPERTY") || Is("UFUNCTION") || Is("GENERATED_BODY"))
				{
					Fail(std::string(first.Text) + " stands outside of a reflected class or struct");
				}
				else if (Is("namespace") || (Is("extern") && Now(1).Kind == TokenKind::Text))
				{
					while (!Is("{") && !Is(";") && !Is("=") && Now().Kind != TokenKind::End)
					{
						++At;
					}
					if (Take("{"))
					{
						++Namespaces;
					}
				}
				else if (Is("}"))
				{
					Namespaces -= Namespaces > 0;
					++At;
				}
				else if (Is("class") || Is("struct"))
				{
					ReadUnmarkedType();
				}
				else
				{
					SkipDeclaration();
				}
			}

			/** `(A, B = C, D = (E, F), meta = (G))` */
			std::vector<Specifier> ReadSpecifiers()
			{
				std::vector<Specifier> specifiers;
				Expect("(");
				ReadSpecifierList(specifiers, false);
				Expect(")");
				return specifiers;
			}

			void ReadSpecifierList(std::vector<Specifier>& specifiers, bool isMeta)
			{
				while (!Is(")"))
				{
					Specifier specifier{{}, {}, Now().Line, isMeta};
					specifier.Key = Now().Kind == TokenKind::Text ? Unquoted(Source.Tokens[At++].Text) : TakeWord("a specifier");
					if (Take("="))
					{
						if (Is("(") && (specifier.Key == "meta" || specifier.Key == "Meta"))
						{
							++At;
							ReadSpecifierList(specifiers, true);
							Expect(")");
							specifier.Key = {};
						}
						else
						{
							specifier.Value = ReadSpecifierValue();
						}
					}
					if (!specifier.Key.empty())
					{
						specifiers.push_back(specifier);
					}
					if (!Take(",") && !Is(")"))
					{
						Fail("expected ',' or ')' before '" + std::string(Now().Text) + "'");
					}
				}
			}

			std::string_view ReadSpecifierValue()
			{
				const size_t start = At;
				while (!Is(",") && !Is(")") && Now().Kind != TokenKind::End)
				{
					if (Is("("))
					{
						SkipBrackets();
					}
					else
					{
						++At;
					}
				}
				return Unquoted(Between(start, At));
			}

			static std::string_view Unquoted(std::string_view text)
			{
				return text.size() >= 2 && text.front() == '"' ? text.substr(1, text.size() - 2) : text;
			}

			/** What may stand before a name or a type and means nothing here. */
			void SkipDecorations()
			{
				while (true)
				{
					if (Is("UE_DEPRECATED") || Is("alignas"))
					{
						++At;
						SkipBrackets();
					}
					else if (Is("[") && Is("[", 1))
					{
						SkipBrackets();
					}
					else if (Is("inline") || Is("FORCEINLINE") || Is("FORCENOINLINE") || Is("constexpr") || Is("explicit") ||
							 Is("mutable") || (Now().Kind == TokenKind::Word && EndsWith(Now().Text, "_API")))
					{
						++At;
					}
					else
					{
						return;
					}
				}
			}

			/** `class X_API UFoo final : public UBar, public IBaz {`, up to behind the brace. */
			void ReadTypeHead(Type& type)
			{
				++At;
				SkipDecorations();
				type.Line = Now().Line;
				type.Name = TakeWord("the name of the type");
				Take("final");
				if (Take(":"))
				{
					do
					{
						while (Take("public") || Take("protected") || Take("private") || Take("virtual"))
						{
						}
						const std::string_view base = ReadType().Name;
						if (type.Base.empty())
						{
							type.Base = base;
						}
						else
						{
							type.OtherBases.push_back(base);
						}
					} while (Take(","));
				}
				Expect("{");
			}

			void ReadMarkedType()
			{
				const Token& mark = Now();
				++At;
				Type type;
				type.Specifiers = ReadSpecifiers();
				const bool isStruct = mark.Is("USTRUCT");
				type.Kind = isStruct ? TypeKind::Struct : mark.Is("UCLASS") ? TypeKind::Class : TypeKind::Interface;
				if (!Is(isStruct ? "struct" : "class"))
				{
					Fail(std::string(mark.Text) + " has to be followed by a " + (isStruct ? "struct" : "class"));
				}
				if (Namespaces > 0)
				{
					Report(mark.Line, std::string(mark.Text) + " stands inside a namespace; reflected types belong outside");
				}
				type.IsDescription = Find(type.Specifiers, "noexport") != nullptr;
				try
				{
					ReadTypeHead(type);
				}
				catch (Unreadable)
				{
					// It is there all the same: others that name it are not wrong.
					if (!type.Name.empty())
					{
						Result.Types.push_back(std::move(type));
					}
					throw;
				}
				ReadBody(type);
				if (!type.BodyLine && !type.IsDescription)
				{
					Report(
						type.Line, std::string(type.Name) + " has no GENERATED_BODY(); write it as the first line of the body");
				}
				Result.Types.push_back(std::move(type));
			}

			/** The native half of an interface, a plain C++ type, or a type whose mark was forgotten. */
			void ReadUnmarkedType()
			{
				size_t ahead = 1;
				while (Now(ahead).Kind == TokenKind::Word || Is("::", ahead))
				{
					++ahead;
				}
				if (Is(";", ahead))
				{
					Result.ForwardDeclarations.push_back(Now(ahead - 1).Text);
					At += ahead + 1;
					return;
				}
				const size_t start = At;
				while (!Is("{") && !Is(";") && !Is("(") && !IsMark(Now()) && Now().Kind != TokenKind::End)
				{
					++At;
				}
				const bool reflected = Is("{") && HasBodyMark();
				const std::string_view keyword = Source.Tokens[start].Text;
				At = start;
				if (!reflected)
				{
					SkipDeclaration();
					return;
				}

				Type type;
				type.Kind = keyword == "struct" ? TypeKind::Struct : TypeKind::Interface;
				ReadTypeHead(type);
				const auto interface = std::find_if(Result.Types.begin(), Result.Types.end(),
					[&](const Type& other) { return other.Kind == TypeKind::Interface && other.NativeHalf() == type.Name; });
				if (interface == Result.Types.end())
				{
					Report(type.Line, std::string(type.Name) + " has a GENERATED_BODY() but no mark; write " +
										  (keyword == "struct" ? "USTRUCT()" : "UCLASS()") + " in front of it");
					ReadBody(type);
					type.Kind = keyword == "struct" ? TypeKind::Struct : TypeKind::Class;
					Result.Types.push_back(std::move(type));
					return;
				}
				ReadBody(type);
				interface->InterfaceBodyLine = type.BodyLine;
				interface->NativeBases = std::move(type.OtherBases);
				if (!type.Base.empty())
				{
					interface->NativeBases.push_back(type.Base);
				}
				interface->Functions = std::move(type.Functions);
				interface->DeclaredFunctions = std::move(type.DeclaredFunctions);
				for (const Variable& member : type.Members)
				{
					Report(member.Line, "interfaces have no reflected members; drop UPROPERTY from " + std::string(member.Name));
				}
			}

			/** The parser stands at the opening brace of a body: whether GENERATED_BODY stands directly in it. */
			bool HasBodyMark() const
			{
				int depth = 0;
				for (size_t at = At; at < Source.Tokens.size(); ++at)
				{
					const Token& token = Source.Tokens[at];
					depth += token.Is("{");
					depth -= token.Is("}");
					if (depth == 0)
					{
						return false;
					}
					if (depth == 1 && token.Is("GENERATED_BODY"))
					{
						return true;
					}
				}
				return false;
			}

			/** The parser stands behind the opening brace; reads to behind the closing one. */
			void ReadBody(Type& type)
			{
				AccessLevel access = type.Kind == TypeKind::Struct ? AccessLevel::Public : AccessLevel::Private;
				while (!Is("}") && Now().Kind != TokenKind::End)
				{
					try
					{
						ReadMember(type, access);
					}
					catch (Unreadable)
					{
						SkipDeclaration(&type);
					}
				}
				Expect("}");
				Take(";");
			}

			bool IsAccessLabel() const { return Is(":", 1) && (Is("public") || Is("protected") || Is("private")); }

			void ReadMember(Type& type, AccessLevel& access)
			{
				const Token& first = Now();
				if (IsAccessLabel())
				{
					access = Is("public") ? AccessLevel::Public : Is("private") ? AccessLevel::Private : AccessLevel::Protected;
					At += 2;
				}
				else if (Take("GENERATED_BODY"))
				{
					SkipBrackets();
					Take(";");
					type.BodyLine = first.Line;
				}
				else if (Is("UPROPERTY"))
				{
					++At;
					Variable member;
					member.Access = access;
					member.Specifiers = ReadSpecifiers();
					ReadVariable(member);
					type.Members.push_back(std::move(member));
				}
				else if (Is("UFUNCTION"))
				{
					++At;
					Function function;
					function.Access = access;
					function.Specifiers = ReadSpecifiers();
					ReadFunction(type, function);
					type.DeclaredFunctions.push_back(function.Name);
					type.Functions.push_back(std::move(function));
				}
				else if (IsMark(first))
				{
					Fail(std::string(first.Text) + " stands inside " + std::string(type.Name) +
						 "; reflected types belong outside");
				}
				else
				{
					SkipDeclaration(&type);
				}
			}

			/** `const TMap<FName, TArray<int32>>&` */
			TypeName ReadType()
			{
				TypeName type;
				SkipDecorations();
				type.IsConst = Take("const");
				Take("class") || Take("struct") || Take("enum") || Take("typename");
				const size_t start = At;
				TakeWord("a type");
				while (Is("::"))
				{
					++At;
					TakeWord("a type");
				}
				type.Name = Between(start, At);
				if (Take("<"))
				{
					while (!Is(">"))
					{
						type.Arguments.push_back(Now().Kind == TokenKind::Number ? ReadNumberArgument() : ReadType());
						if (!Take(",") && !Is(">"))
						{
							Fail("expected ',' or '>' before '" + std::string(Now().Text) + "'");
						}
					}
					++At;
				}
				type.IsConst |= Take("const");
				while (Is("*") || Is("&") || Is("const"))
				{
					type.Pointers += Is("*");
					type.IsReference |= Is("&");
					++At;
				}
				return type;
			}

			TypeName ReadNumberArgument()
			{
				TypeName number;
				number.Name = Source.Tokens[At++].Text;
				return number;
			}

			/** `T Name[N] : 1 = value;` */
			void ReadVariable(Variable& variable)
			{
				variable.Line = Now().Line;
				SkipDecorations();
				if (Is("static"))
				{
					Fail("static members are not reflected; drop UPROPERTY");
				}
				variable.Type = ReadType();
				variable.Line = Now().Line;
				if (Is("("))
				{
					Fail("UPROPERTY is for members; write UFUNCTION for a function");
				}
				variable.Name = TakeWord("the name of the member");
				if (Is("("))
				{
					Fail("UPROPERTY is for members; write UFUNCTION for the function " + std::string(variable.Name));
				}
				ReadArraySize(variable);
				if (Take(":"))
				{
					variable.IsBitField = true;
					if (!Is("1"))
					{
						Report(variable.Line, "a reflected bit field has one bit; write ': 1' for " + std::string(variable.Name));
					}
				}
				while (!Is(";") && !Is(",") && Now().Kind != TokenKind::End)
				{
					if (Is("{") || Is("("))
					{
						SkipBrackets();
					}
					else if (Is("<"))
					{
						SkipTemplateArguments();
					}
					else
					{
						++At;
					}
				}
				if (Is(","))
				{
					Fail("one UPROPERTY holds for one member; declare the others of " + std::string(variable.Name) +
						 "'s line apart");
				}
				Expect(";");
			}

			/** Commas inside `TMap<int32, FName>()` do not end an initial value. A lone '<' is a comparison. */
			void SkipTemplateArguments()
			{
				int depth = 0;
				for (size_t ahead = 0; !Is(";", ahead) && Now(ahead).Kind != TokenKind::End; ++ahead)
				{
					depth += Is("<", ahead);
					depth -= Is(">", ahead);
					if (depth == 0)
					{
						At += ahead + 1;
						return;
					}
				}
				++At;
			}

			void ReadArraySize(Variable& variable)
			{
				if (!Is("["))
				{
					return;
				}
				const size_t start = At + 1;
				SkipBrackets();
				variable.ArraySize = Between(start, At - 1);
				if (Is("["))
				{
					Fail("arrays of arrays are not reflected; put a struct between them for " + std::string(variable.Name));
				}
			}

			/** `virtual T Name(parameters) const override;`, or with a body. */
			void ReadFunction(const Type& owner, Function& function)
			{
				while (true)
				{
					SkipDecorations();
					if (Take("virtual"))
					{
						function.IsVirtual = true;
					}
					else if (Take("static"))
					{
						function.IsStatic = true;
					}
					else
					{
						break;
					}
				}
				function.Result = ReadType();
				SkipDecorations();
				function.Line = Now().Line;
				function.Name = TakeWord("the name of the function");
				if (!Is("("))
				{
					Fail("UFUNCTION is for functions; write UPROPERTY for the member " + std::string(function.Name));
				}
				++At;
				while (!Is(")"))
				{
					if (Is("void") && Is(")", 1))
					{
						++At;
						break;
					}
					ReadParameter(function);
					if (!Take(",") && !Is(")"))
					{
						Fail("expected ',' or ')' before '" + std::string(Now().Text) + "'");
					}
				}
				++At;
				function.IsConst = Take("const");
				while (!Is(";") && !Is("{") && Now().Kind != TokenKind::End)
				{
					CheckPure(owner, function.Name);
					if (IsMark(Now()) || Is("}"))
					{
						Fail("expected ';' behind " + std::string(function.Name));
					}
					if (Is("("))
					{
						SkipBrackets();
						continue;
					}
					++At;
				}
				if (Is("{"))
				{
					function.HasBody = true;
					SkipBrackets();
				}
				Take(";");
			}

			void ReadParameter(Function& function)
			{
				Variable parameter;
				if (Take("UPARAM"))
				{
					parameter.Specifiers = ReadSpecifiers();
				}
				parameter.Type = ReadType();
				parameter.Line = Now().Line;
				if (Now().Kind != TokenKind::Word)
				{
					Fail("each parameter of a reflected function needs a name; add one in " + std::string(function.Name));
				}
				parameter.Name = TakeWord("the name of the parameter");
				ReadArraySize(parameter);
				if (!parameter.ArraySize.empty())
				{
					Report(parameter.Line, "parameters cannot be fixed arrays; write TArray for " + std::string(parameter.Name));
				}
				if (Take("="))
				{
					while (!Is(",") && !Is(")") && Now().Kind != TokenKind::End)
					{
						if (Is("(") || Is("{"))
						{
							SkipBrackets();
						}
						else if (Is("<"))
						{
							SkipTemplateArguments();
						}
						else
						{
							++At;
						}
					}
				}
				function.Parameters.push_back(std::move(parameter));
			}

			/** `enum class EOre : uint8 { Iron, Copper UMETA(DisplayName = "...") };`, or `namespace EOre { enum Type {...}; }` */
			void ReadEnum()
			{
				++At;
				Type type;
				type.Kind = TypeKind::Enum;
				type.Specifiers = ReadSpecifiers();
				const size_t start = At + 1;
				const bool inNamespace = Take("namespace");
				if (inNamespace)
				{
					type.Line = Now().Line;
					TakeWord("the name of the enum");
					Expect("{");
				}
				if (!Take("enum"))
				{
					Fail("UENUM has to be followed by an enum");
				}
				type.IsScoped = Take("class") || Take("struct");
				SkipDecorations();
				type.Line = Now().Line;
				type.Name = TakeWord("the name of the enum");
				if (inNamespace)
				{
					Result.JoinedNames.push_back(std::string(Source.Tokens[start].Text) + "::" + std::string(type.Name));
					type.Name = Result.JoinedNames.back();
				}
				if (Take(":"))
				{
					ReadType();
				}
				Expect("{");
				while (!Is("}"))
				{
					ReadEnumerator(type);
				}
				++At;
				Take(";");
				if (inNamespace)
				{
					Expect("}");
				}
				Result.Types.push_back(std::move(type));
			}

			void ReadEnumerator(Type& type)
			{
				Enumerator enumerator;
				enumerator.Name = TakeWord("an enumerator");
				enumerator.DisplayName = enumerator.Name;
				while (!Is(",") && !Is("}") && Now().Kind != TokenKind::End)
				{
					if (Take("UMETA"))
					{
						const std::vector<Specifier> meta = ReadSpecifiers();
						if (const Specifier* name = Find(meta, "DisplayName"))
						{
							enumerator.DisplayName = name->Value;
						}
					}
					else if (Is("("))
					{
						SkipBrackets();
					}
					else
					{
						++At;
					}
				}
				Take(",");
				type.Enumerators.push_back(enumerator);
			}

			/** `DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnDone, int32, Count)` */
			void ReadDelegate()
			{
				Type type;
				const std::string_view macro = Now().Text;
				type.Kind = macro.find("_MULTICAST_") != macro.npos ? TypeKind::MulticastDelegate : TypeKind::Delegate;
				++At;
				Expect("(");
				if (macro.find("_RetVal") != macro.npos)
				{
					ReadType();
					Expect(",");
				}
				type.Line = Now().Line;
				type.Name = TakeWord("the name of the delegate");
				while (!Is(")") && Now().Kind != TokenKind::End)
				{
					++At;
				}
				Expect(")");
				Take(";");
				Result.Types.push_back(std::move(type));
			}

			/** Reflected types need the generated header, and it has to come last, since it says whose GENERATED_BODY follows. */
			void CheckIncludes()
			{
				const bool needed = std::any_of(Result.Types.begin(), Result.Types.end(),
					[](const Type& type) {
						return !type.IsDescription && type.Kind != TypeKind::Delegate && type.Kind != TypeKind::MulticastDelegate;
					});
				const std::string file = Result.Path.substr(Result.Path.rfind('/') + 1);
				const std::string wanted = file.substr(0, file.rfind('.')) + ".generated.h";
				const auto& includes = Source.Includes;
				const auto found = std::find_if(includes.begin(), includes.end(),
					[&](const Include& include) { return EndsWith(include.Path, ".generated.h"); });
				if (found == includes.end())
				{
					if (needed)
					{
						Report(Result.Types[0].Line,
							"the header holds reflected types; write #include \"" + wanted + "\" as the last include");
					}
				}
				else if (found->Path != wanted)
				{
					Report(found->Line, "that is the generated header of another file; write #include \"" + wanted + "\"");
				}
				else if (found + 1 != includes.end())
				{
					Report(found->Line, "the generated header has to be the last include; move it below \"" +
											std::string(includes.back().Path) + "\"");
				}
			}

			Header& Result;
			Problems& Found;
			TokenizedHeader Source;
			size_t At = 0;
			int Namespaces = 0;
		};
	}

	bool HasMarks(std::string_view text)
	{
		static constexpr std::string_view signs[] = {
			"GENERATED_BODY", "DECLARE_DYNAMIC_", "UCLASS(", "USTRUCT(", "UENUM(", "UINTERFACE("};
		return std::any_of(std::begin(signs), std::end(signs),
			[&](std::string_view sign) { return memmem(text.data(), text.size(), sign.data(), sign.size()) != nullptr; });
	}

	void Parse(Header& header, Problems& problems)
	{
		Parser(header, problems).Run();
	}
}
