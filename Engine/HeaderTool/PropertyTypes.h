#pragma once

#include "TypeTable.h"

#include <set>

namespace HeaderTool
{
	/** How a C++ type is described at run time. */
	struct PropertyType
	{
		/** The enumerator of EPropertyType, e.g. "Object". */
		std::string_view Name;
		/** The class, struct or enum that it is about, if there is one. */
		const KnownType* Known = nullptr;
		/** Elements, or key and value, of a container. */
		std::vector<const TypeName*> Inner = {};
		/** For maps and sets, the address of their operations. */
		std::string Operations = {};
	};

	/** Why a type is not reflected, and what to write instead. */
	struct NotReflected
	{
		std::string Text;
		/** The name that nobody knows, if that is the reason. */
		std::string Unknown = {};
	};

	/** Adds the names of the classes that a type refers to, by pointer or by template. */
	void CollectClasses(const TypeName& type, std::set<std::string_view>& classes);

	/** Works a type out, or throws NotReflected. */
	PropertyType GetPropertyType(const TypeName& type, const TypeTable& types);
}
