#include "TypeTable.h"

#include <algorithm>

namespace HeaderTool
{
	namespace
	{
		constexpr std::string_view KindNames[] = {"class", "interface", "struct", "enum", "delegate", "multicast"};
		constexpr std::string_view ConstructorNames[] = {"none", "plain", "initializer"};

		/** Removes the next field from a line and returns it. */
		std::string_view TakeField(std::string_view& line)
		{
			const size_t end = std::min(line.find('\t'), line.size());
			const std::string_view field = line.substr(0, end);
			line.remove_prefix(std::min(end + 1, line.size()));
			return field;
		}

		template <size_t N>
		int IndexOf(const std::string_view (&names)[N], std::string_view name)
		{
			return int(std::find(names, names + N, name) - names);
		}
	}

	TypeTable::TypeTable()
	{
		Add({TypeKind::Class, "UObject", {}, "UObject/Object.h", {}, {}, ConstructorKind::WithInitializer});
	}

	void TypeTable::Add(KnownType type)
	{
		Types.emplace(type.Name, type);
		if (type.Kind == TypeKind::Interface)
		{
			Texts.push_back("I" + std::string(type.Name.substr(1)));
			Types.emplace(Texts.back(), type);
		}
	}

	void TypeTable::AddIndex(std::string_view text)
	{
		while (!text.empty())
		{
			const size_t end = std::min(text.find('\n'), text.size());
			std::string_view line = text.substr(0, end);
			text.remove_prefix(std::min(end + 1, text.size()));
			KnownType type;
			type.Kind = TypeKind(IndexOf(KindNames, TakeField(line)));
			type.Name = TakeField(line);
			type.Base = TakeField(line);
			type.IncludePath = TakeField(line);
			type.Constructor = ConstructorKind(IndexOf(ConstructorNames, TakeField(line)));
			type.Functions = TakeField(line);
			type.NativeBases = TakeField(line);
			HeadersBelow.emplace(type.IncludePath.substr(type.IncludePath.rfind('/') + 1), type.IncludePath);
			Add(type);
		}
	}

	std::string_view TypeTable::FindHeader(std::string_view fileName) const
	{
		const auto found = HeadersBelow.find(fileName);
		return found == HeadersBelow.end() ? std::string_view() : found->second;
	}

	void TypeTable::AddHeader(const Header& header, Problems& problems)
	{
		for (const Type& type : header.Types)
		{
			if (const KnownType* const taken = Find(type.Name))
			{
				problems.push_back({header.Path, type.Line,
					std::string(type.Name) + " is already declared in " + std::string(taken->IncludePath) +
						"; choose another name"});
				continue;
			}
			const auto [holder, isNew] = ObjectNames.emplace(type.ObjectName(), type.Name);
			if (!isNew)
			{
				problems.push_back({header.Path, type.Line,
					std::string(type.Name) + " and " + std::string(holder->second) + " are both called " +
						std::string(type.ObjectName()) + " at run time; rename one of them"});
			}
			KnownType known{type.Kind, type.Name, type.Base, header.IncludePath};
			std::string functions = ",";
			for (const Function& function : type.Functions)
			{
				functions += std::string(function.Name) + ",";
			}
			std::string nativeBases;
			for (std::string_view base : type.NativeBases)
			{
				nativeBases += std::string(base) + ",";
			}
			known.Functions = Texts.emplace_back(std::move(functions));
			known.NativeBases = Texts.emplace_back(std::move(nativeBases));
			known.Constructor = type.Constructor;
			known.Declaration = &type;
			Add(known);
		}
	}

	std::string TypeTable::WriteIndex(const std::vector<const Header*>& headers) const
	{
		std::string index;
		for (const Header* header : headers)
		{
			for (const Type& type : header->Types)
			{
				const KnownType* const known = Find(type.Name);
				const std::string_view fields[] = {KindNames[int(type.Kind)], type.Name, type.Base, header->IncludePath,
					ConstructorNames[int(type.Constructor)], known ? known->Functions : std::string_view(),
					known ? known->NativeBases : std::string_view()};
				for (std::string_view field : fields)
				{
					index += field;
					index += '\t';
				}
				index.back() = '\n';
			}
		}
		return index;
	}

	const KnownType* TypeTable::Find(std::string_view name) const
	{
		const auto found = Types.find(name);
		return found == Types.end() ? nullptr : &found->second;
	}

	std::vector<const KnownType*> TypeTable::GetLine(const KnownType* type) const
	{
		std::vector<const KnownType*> line;
		while (type && std::find(line.begin(), line.end(), type) == line.end())
		{
			line.push_back(type);
			type = Find(type->Base);
		}
		return line;
	}

	bool TypeTable::IsChildOf(const KnownType* type, std::string_view parent) const
	{
		const std::vector<const KnownType*> line = GetLine(type);
		return std::any_of(line.begin(), line.end(), [parent](const KnownType* known) { return known->Name == parent; });
	}

	bool TypeTable::HasFunction(const KnownType* type, std::string_view name) const
	{
		const std::string entry = "," + std::string(name) + ",";
		const std::vector<const KnownType*> line = GetLine(type);
		return std::any_of(line.begin(), line.end(),
			[&entry](const KnownType* known) { return known->Functions.find(entry) != std::string_view::npos; });
	}

	ConstructorKind TypeTable::GetConstructor(const KnownType* type) const
	{
		for (const KnownType* known : GetLine(type))
		{
			if (known->Constructor != ConstructorKind::None)
			{
				return known->Constructor;
			}
		}
		return ConstructorKind::Plain;
	}

	void TypeTable::AddInterfaces(std::string_view nativeHalf, std::vector<const KnownType*>& interfaces) const
	{
		const KnownType* const type = Find(nativeHalf);
		if (!type || type->Kind != TypeKind::Interface ||
			std::find(interfaces.begin(), interfaces.end(), type) != interfaces.end())
		{
			return;
		}
		interfaces.push_back(type);
		for (std::string_view bases = type->NativeBases; !bases.empty();)
		{
			const size_t end = bases.find(',');
			AddInterfaces(bases.substr(0, end), interfaces);
			bases.remove_prefix(end + 1);
		}
	}

	std::vector<std::string_view> TypeTable::GetNames() const
	{
		std::vector<std::string_view> names;
		for (const auto& [name, type] : Types)
		{
			names.push_back(name);
		}
		std::sort(names.begin(), names.end());
		return names;
	}
}
