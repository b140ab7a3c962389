#include "Parser.h"

#include "DeclarationReader.h"
#include "Templates.h"

#include <cstring>

namespace HeaderTool
{
	namespace
	{
		/** Reads a whole header, and skips everything that this tool does not need. */
		class Parser : DeclarationReader
		{
		public:
			Parser(Header& header, Problems& problems) : DeclarationReader(header.Text, header.Path, problems), Result(header) {}

			void Run()
			{
				for (const Token& mark : Source.SkippedMarks)
				{
					Report(mark.Line, std::string(mark.Text) + " stands inside an #if, which the header tool skips; move it out");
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
			/** Skips a declaration without a reflection macro, including its body. Adds the functions that it declares to `owner`. */
			void SkipDeclaration(Type* owner = nullptr)
			{
				const bool isType = Is("class") || Is("struct") || Is("union") || Is("enum");
				const size_t start = At;
				bool initializers = false;
				std::string_view function;
				while (Now().Kind != TokenKind::End && !Is("}") && !(At > start && (Now().IsMark() || IsAccessLabel())))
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

			/** Records the name of a function that the class declares. The current token is the opening bracket after the name. */
			void NoteFunction(Type& owner)
			{
				const std::string_view name = Before(2).Is("~") ? Between(At - 2, At) : Before().Text;
				if (name != owner.Name)
				{
					owner.DeclaredFunctions.push_back(name);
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

			// Reflection macros, and the declarations after them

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
				else if (first.Text.starts_with("DECLARE_DYNAMIC_"))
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

			/** Reads `class X_API UFoo final : public UBar, public IBaz {`, including the brace. */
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
					// Adds the type in spite of the error, so that other declarations that use it are not reported as well.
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

			/** Reads a type without UCLASS or USTRUCT: a plain C++ type, or the class `IFoo` of the interface `UFoo`. */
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
				while (!Is("{") && !Is(";") && !Is("(") && !Now().IsMark() && Now().Kind != TokenKind::End)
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
				const auto isItsInterface = [&](const Type& other)
				{ return other.Kind == TypeKind::Interface && other.NativeHalf() == type.Name; };
				if (std::none_of(Result.Types.begin(), Result.Types.end(), isItsInterface))
				{
					Report(type.Line, std::string(type.Name) + " has a GENERATED_BODY() but no mark; write " +
										  (keyword == "struct" ? "USTRUCT()" : "UCLASS()") + " in front of it");
					ReadBody(type);
					type.Kind = keyword == "struct" ? TypeKind::Struct : TypeKind::Class;
					Result.Types.push_back(std::move(type));
					return;
				}
				ReadBody(type);
				const auto interface = std::find_if(Result.Types.begin(), Result.Types.end(), isItsInterface);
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

			/** Returns true if GENERATED_BODY is directly inside a body. The current token is the opening brace of the body. */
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

			/** Reads the body of a class or struct, from after the opening brace to the closing brace. */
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
				else if (first.Text.starts_with("DECLARE_DYNAMIC_"))
				{
					// Reads the delegate although it is in the wrong place. Otherwise, members that use it would be reported, too.
					ReadDelegate();
					Report(first.Line, std::string(Result.Types.back().Name) + " is declared inside " + std::string(type.Name) +
										   "; declare delegates in front of the class");
				}
				else if (first.IsMark())
				{
					Fail(std::string(first.Text) + " stands inside " + std::string(type.Name) +
						 "; reflected types belong outside");
				}
				else
				{
					SkipDeclaration(&type);
				}
			}

			/** Reads `enum class EOre : uint8 { Iron, Copper UMETA(DisplayName = "...") };`, or `namespace EOre { enum Type {...}; }`. */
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

			/** Reads `DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnDone, int32, Count)`. */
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

			/**
			 * Checks that the generated header is the last include. A later include could change REFLECTED_FILE, which GENERATED_BODY
			 * needs.
			 */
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
					[&](const Include& include) { return include.Path.ends_with(".generated.h"); });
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
