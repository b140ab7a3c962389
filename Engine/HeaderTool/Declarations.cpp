#include "Declarations.h"

#include <algorithm>
#include <strings.h>

namespace HeaderTool
{
	const Specifier* Find(const std::vector<Specifier>& specifiers, std::string_view key)
	{
		for (const Specifier& specifier : specifiers)
		{
			if (specifier.Key.size() == key.size() && strncasecmp(specifier.Key.data(), key.data(), key.size()) == 0)
			{
				return &specifier;
			}
		}
		return nullptr;
	}

	std::string TypeName::ToText() const
	{
		return (IsConst && !Pointers ? "const " : "") + ToValueText() + (IsReference ? "&" : "");
	}

	std::string TypeName::ToValueText() const
	{
		std::string text(IsConst && Pointers ? "const " : "");
		text += Name;
		if (!Arguments.empty())
		{
			text += '<';
			for (const TypeName& argument : Arguments)
			{
				text += &argument == &Arguments[0] ? "" : ", ";
				text += argument.ToText();
			}
			text += '>';
		}
		return text + std::string(Pointers, '*');
	}

	std::string_view Type::ObjectName() const
	{
		const bool hasLetter = Kind == TypeKind::Class || Kind == TypeKind::Interface || Kind == TypeKind::Struct;
		return hasLetter ? Name.substr(1) : Name.substr(0, Name.find("::"));
	}

	bool Type::Declares(std::string_view function) const
	{
		return std::find(DeclaredFunctions.begin(), DeclaredFunctions.end(), function) != DeclaredFunctions.end();
	}
}
