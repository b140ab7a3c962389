#include "DeclarationReader.h"

namespace HeaderTool
{
	std::vector<Specifier> DeclarationReader::ReadSpecifiers()
	{
		std::vector<Specifier> specifiers;
		Expect("(");
		ReadSpecifierList(specifiers, false);
		Expect(")");
		return specifiers;
	}

	void DeclarationReader::ReadSpecifierList(std::vector<Specifier>& specifiers, bool isMeta)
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
				Fail("expected ',' or ')' before " + DescribeNow());
			}
		}
	}

	std::string_view DeclarationReader::ReadSpecifierValue()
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

	std::string_view DeclarationReader::Unquoted(std::string_view text)
	{
		return text.size() >= 2 && text.front() == '"' ? text.substr(1, text.size() - 2) : text;
	}

	void DeclarationReader::SkipDecorations()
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
					 Is("mutable") || (Now().Kind == TokenKind::Word && Now().Text.ends_with("_API")))
			{
				++At;
			}
			else
			{
				return;
			}
		}
	}

	TypeName DeclarationReader::ReadType()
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
					Fail("expected ',' or '>' before " + DescribeNow());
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

	TypeName DeclarationReader::ReadNumberArgument()
	{
		TypeName number;
		number.Name = Source.Tokens[At++].Text;
		return number;
	}

	void DeclarationReader::ReadVariable(Variable& variable)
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
			Fail("one UPROPERTY holds for one member; declare the others of " + std::string(variable.Name) + "'s line apart");
		}
		Expect(";");
	}

	void DeclarationReader::SkipTemplateArguments()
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

	void DeclarationReader::ReadArraySize(Variable& variable)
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

	void DeclarationReader::ReadFunction(const Type& owner, Function& function)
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
				Fail("expected ',' or ')' before " + DescribeNow());
			}
		}
		++At;
		function.IsConst = Take("const");
		while (!Is(";") && !Is("{") && Now().Kind != TokenKind::End)
		{
			CheckPure(owner, function.Name);
			if (Now().IsMark() || Is("}"))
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

	void DeclarationReader::ReadParameter(Function& function)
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

	void DeclarationReader::CheckPure(const Type& type, std::string_view function)
	{
		if (type.Kind == TypeKind::Class && Is("=") && Is("0", 1) && Is(";", 2))
		{
			Report(Now().Line, "a reflected class cannot leave " + std::string(function) + " without body; write PURE_VIRTUAL(" +
								   std::string(type.Name) + "::" + std::string(function) + ", return ...;) for '= 0'");
		}
	}
}
