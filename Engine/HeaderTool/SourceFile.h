#pragma once

#include "PropertyTypes.h"
#include "TypeTable.h"

#include <set>

namespace HeaderTool
{
	/** Generated source file that is being written: its code, and the includes and declarations that the code needs. */
	class SourceFile
	{
	public:
		SourceFile(const TypeTable& types, std::string_view library) : Types(types), Library(library) {}

		/** Has to be called before code for the types of this header is added. */
		void Begin(const Header& header);
		void Add(std::string_view code) { Code += code; }

		/** Declares the object that describes a type at run time. Returns the name of the object, for example "Reflected_AActor". */
		std::string Mention(const KnownType& type);
		/** Adds an #include if the current header only declares the type. Needed to construct, copy or hash its values. */
		void IncludeDefinition(const TypeName& type);

		std::string Finish() const;

		const TypeTable& Types;
		const std::string_view Library;

	private:
		const Header* Current = nullptr;
		std::set<std::string_view> Includes;
		std::set<std::string> Declarations;
		std::string Code;
	};

	/** Writes a C++ table of all members to `file`. Returns the code that stores this table in an FStructTable or FClassTable. */
	std::string WriteMembers(const Type& type, SourceFile& file);
	/**
	 * Writes the table entry of a member or parameter. For a container, adds an entry for each type in it.
	 *
	 * @param bit   index among the bit fields of the type, if the member is a bit field
	 */
	void WriteProperty(const Variable& variable, std::string_view owner, std::string flags, int bit, SourceFile& file);

	/** Writes the code for calling the type's functions by name. Returns the code that stores it in an FClassTable. */
	std::string WriteFunctions(const Type& type, SourceFile& file);
	/** Writes the bodies of events and remote calls, which the class only declares. */
	void WriteFunctionBodies(const Type& type, SourceFile& file);
}
