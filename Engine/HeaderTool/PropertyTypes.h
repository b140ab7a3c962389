#pragma once

#include "TypeTable.h"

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

	/** Works a type out, or throws NotReflected. */
	PropertyType GetPropertyType(const TypeName& type, const TypeTable& types);
}
