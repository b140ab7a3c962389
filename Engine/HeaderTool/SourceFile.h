#pragma once

#include "PropertyTypes.h"
#include "TypeTable.h"

#include <set>

namespace HeaderTool
{
	/** A generated source file while it is written: its code, and what the code has to see in front of it. */
	class SourceFile
	{
	public:
		SourceFile(const TypeTable& types, std::string_view library) : Types(types), Library(library) {}

		/** The code that follows is about types of this header. */
		void Begin(const Header& header);
		void Add(std::string_view code) { Code += code; }

		/** Declares the object that stands for a type, and gives its name: "Reflected_AActor". */
		std::string Mention(const KnownType& type);
		/** A value of the type is made, copied or hashed in the code: what its header only declares has to be included. */
		void IncludeDefinition(const TypeName& type);

		/** The whole file. */
		std::string Finish() const;

		const TypeTable& Types;
		const std::string_view Library;

	private:
		const Header* Current = nullptr;
		std::set<std::string_view> Includes;
		std::set<std::string> Declarations;
		std::string Code;
	};

	/** A table of all members, as "Properties", and what FStructTable and FClassTable say of it. */
	std::string WriteMembers(const Type& type, SourceFile& file);
	/** One member or parameter, followed by the elements that it holds. A one-bit member is known by its number. */
	void WriteProperty(const Variable& variable, std::string_view owner, std::string flags, int bit, SourceFile& file);

	/** Entries and tables of a class's functions, and what FClassTable says of them. */
	std::string WriteFunctions(const Type& type, SourceFile& file);
	/** The bodies of events and remote calls, which the class only declares. */
	void WriteFunctionBodies(const Type& type, SourceFile& file);
}
