#include "SourceFile.h"
#include "Specifiers.h"
#include "Templates.h"

namespace HeaderTool
{
	namespace
	{
		/** Removes "_DEPRECATED" from the name of a member that is only read from old data, which has the name without it. */
		bool TakeDeprecatedEnding(std::string_view& name)
		{
			constexpr std::string_view ending = "_DEPRECATED";
			const bool found = name.ends_with(ending);
			name.remove_suffix(found ? ending.size() : 0);
			return found;
		}

		std::string GetDetail(const PropertyType& type, SourceFile& file)
		{
			return type.Known ? "&" + file.Mention(*type.Known) : type.Operations.empty() ? "nullptr" : type.Operations;
		}
	}

	void WriteProperty(const Variable& variable, std::string_view owner, std::string flags, int bit, SourceFile& file)
	{
		const PropertyType type = GetPropertyType(variable.Type, file.Types);
		std::string_view name = variable.Name;
		if (TakeDeprecatedEnding(name))
		{
			AddFlag(flags, "CPF_Deprecated");
		}
		const Specifier* const notify = Find(variable.Specifiers, "ReplicatedUsing");

		file.Add(Fill("\t\t{\"$0\", $1, EPropertyType::$2, $3, $4, $5$6},\n",
			{name, flags.empty() ? "CPF_None" : flags, variable.IsBitField ? "Bit" : type.Name,
				variable.IsBitField ? std::to_string(bit) : Fill("offsetof($0, $1)", {owner, variable.Name}),
				variable.ArraySize.empty() ? "1" : Fill("UE_ARRAY_COUNT($0::$1)", {owner, variable.Name}), GetDetail(type, file),
				notify ? ", " + Quoted(notify->Value) : ""}));
		for (const TypeName* inner : type.Inner)
		{
			const PropertyType element = GetPropertyType(*inner, file.Types);
			if (!type.Operations.empty())
			{
				file.IncludeDefinition(*inner);
			}
			file.Add(
				Fill("\t\t{\"$0\", CPF_None, EPropertyType::$1, 0, 1, $2},\n", {name, element.Name, GetDetail(element, file)}));
		}
	}

	std::string WriteMembers(const Type& type, SourceFile& file)
	{
		if (type.Members.empty())
		{
			return "nullptr, 0, nullptr";
		}
		file.Add("\tstatic constexpr FPropertyTable Properties[] = {\n");
		std::string bits;
		int numBits = 0;
		for (const Variable& member : type.Members)
		{
			WriteProperty(member, type.Name, JoinFlags("", member.Specifiers, PropertyRules), numBits, file);
			if (member.IsBitField)
			{
				bits += Fill("\t\tcase $0: object->$1 = true; break;\n", {std::to_string(numBits++), member.Name});
			}
		}
		file.Add("\t};\n");
		if (bits.empty())
		{
			return "Properties, UE_ARRAY_COUNT(Properties), nullptr";
		}
		file.Add(Fill(R"cpp(
	static void SetBit(void* memory, int32 bit)
	{
		auto* const object = static_cast<$0*>(memory);
		switch (bit)
		{
$1		}
	}
)cpp",
			{type.Name, bits}));
		return "Properties, UE_ARRAY_COUNT(Properties), SetBit";
	}
}
