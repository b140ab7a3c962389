#pragma once

#include "Declarations.h"
#include "Problems.h"

#include <string>
#include <unordered_map>

namespace HeaderTool
{
	/** Data about a type that other libraries need. It is stored in the index of its library, a list of all reflected types. */
	struct KnownType
	{
		TypeKind Kind;
		std::string_view Name;
		std::string_view Base;
		std::string_view IncludePath;
		/** Names of its reflected functions, in the form ",A,B,". The commas allow searching for a whole name, such as ",A,". */
		std::string_view Functions;
		/** For an interface `UFoo`, the base classes of the class `IFoo`, each followed by a comma. */
		std::string_view NativeBases;
		ConstructorKind Constructor = ConstructorKind::None;
		/** Null for types of other libraries. */
		const Type* Declaration = nullptr;
	};

	/** All reflected types that a library can use: its own, and those of the libraries on which it depends. */
	class TypeTable
	{
	public:
		TypeTable();

		/** Adds the types of another library. `text` is the content of its index file, and must outlive the table. */
		void AddIndex(std::string_view text);
		/** Adds the types of the current library. Reports names that are already used. */
		void AddHeader(const Header& header, Problems& problems);
		/** Returns the path of another library's header, or an empty string. Header names must be unique. */
		std::string_view FindHeader(std::string_view fileName) const;
		/** Returns the text of the index file, which has one line for each type that the headers declare. */
		std::string WriteIndex(const std::vector<const Header*>& headers) const;

		/** Finds a type by its name with the prefix letter. An interface is found as `UFoo` and as `IFoo`. */
		const KnownType* Find(std::string_view name) const;
		/** Returns true if the class is `parent` or derives from it. */
		bool IsChildOf(const KnownType* type, std::string_view parent) const;
		/** Returns true if the class or one of its parents has a reflected function with this name. */
		bool HasFunction(const KnownType* type, std::string_view name) const;
		/** Returns the kind of constructor that the class has: its own, or that of the nearest parent that declares one. */
		ConstructorKind GetConstructor(const KnownType* type) const;

		/** Adds an interface and its base interfaces. `nativeHalf` is the C++ class IFoo, not the reflected class UFoo. */
		void AddInterfaces(std::string_view nativeHalf, std::vector<const KnownType*>& interfaces) const;

		std::vector<std::string_view> GetNames() const;

	private:
		void Add(KnownType type);
		/** Returns the type and its ancestors. Stops at a type that appears again. */
		std::vector<const KnownType*> GetLine(const KnownType* type) const;

		std::unordered_map<std::string_view, KnownType> Types;
		/** C++ names of the current library's types, by their names at run time. For example, "Actor" leads to "AActor". */
		std::unordered_map<std::string_view, std::string_view> ObjectNames;
		/** Paths of the headers in other libraries, by file name. */
		std::unordered_map<std::string_view, std::string_view> HeadersBelow;
		/** Generated texts to which string views in this table refer. */
		std::deque<std::string> Texts;
	};
}
