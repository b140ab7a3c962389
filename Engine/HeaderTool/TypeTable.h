#pragma once

#include "Declarations.h"
#include "Problems.h"

#include <string>
#include <unordered_map>

namespace HeaderTool
{
	/** What the rest of the system has to know of a type: its own library's as well as those below write this down. */
	struct KnownType
	{
		TypeKind Kind;
		std::string_view Name;
		std::string_view Base;
		std::string_view IncludePath;
		/** Names of its reflected functions, with a comma in front of and behind each. */
		std::string_view Functions;
		/** For an interface: what its native half derives from, a comma behind each. */
		std::string_view NativeBases;
		ConstructorKind Constructor = ConstructorKind::None;
		/** Null for types of other libraries. */
		const Type* Declaration = nullptr;
	};

	/** All reflected types that a library can name: its own and those of the libraries it stands on. */
	class TypeTable
	{
	public:
		TypeTable();

		/** Reads an index written by Write for a library below. The text must outlive the table. */
		void AddIndex(std::string_view text);
		/** Types of the library at hand. Names that are taken are reported. */
		void AddHeader(const Header& header, Problems& problems);
		/** Where a library below has a header of that name, whose generated one would be taken for this one's. Else empty. */
		std::string_view FindHeader(std::string_view fileName) const;
		/** One line for each type of the headers. */
		std::string WriteIndex(const std::vector<const Header*>& headers) const;

		/** By name with its letter; also the native half of an interface by its own. */
		const KnownType* Find(std::string_view name) const;
		/** The class itself or one of its parents. */
		bool IsChildOf(const KnownType* type, std::string_view parent) const;
		/** Whether the class or one of its parents has a reflected function of that name. */
		bool HasFunction(const KnownType* type, std::string_view name) const;
		/** How the class is constructed: as the nearest parent that declares a constructor. */
		ConstructorKind GetConstructor(const KnownType* type) const;

		/** The interfaces that a native half stands for: its own and those that it derives from. */
		void AddInterfaces(std::string_view nativeHalf, std::vector<const KnownType*>& interfaces) const;

		std::vector<std::string_view> GetNames() const;

	private:
		void Add(KnownType type);
		/** The type and its parents, nearest first. Ends where a header has them go in a circle. */
		std::vector<const KnownType*> GetLine(const KnownType* type) const;

		std::unordered_map<std::string_view, KnownType> Types;
		/** Of the library at hand, by their names at run time. */
		std::unordered_map<std::string_view, std::string_view> ObjectNames;
		/** Paths of the headers below, by file name. */
		std::unordered_map<std::string_view, std::string_view> HeadersBelow;
		/** Texts that belong to no header. */
		std::deque<std::string> Texts;
	};
}
