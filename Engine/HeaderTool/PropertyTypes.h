#pragma once

#include "TypeTable.h"

#include <set>

namespace HeaderTool
{
	/** Description of a C++ type at run time. */
	struct PropertyType
	{
		/** Enumerator of EPropertyType, for example "Object". */
		std::string_view Name;
		/** Class, struct or enum to which the type refers, or null. */
		const KnownType* Known = nullptr;
		/** Types of the elements of a container, or of its keys and values. */
		std::vector<const TypeName*> Inner = {};
		/** For a map or set: C++ code for the generated file, such as "&TContainerOps<TSet<int32>>::Ops". Empty for other types. */
		std::string Operations = {};
	};

	/** Thrown if a type cannot be reflected. The text gives the reason and says what to write instead. */
	struct NotReflected
	{
		std::string Text;
		/** Unknown name that caused the error. Empty for other errors. */
		std::string Unknown = {};
	};

	/** Adds the names of the classes to which a type refers, for example `AActor` for `AActor*` and for `TSubclassOf<AActor>`. */
	void CollectClasses(const TypeName& type, std::set<std::string_view>& classes);

	/** Returns the description of a type, or throws NotReflected. */
	PropertyType GetPropertyType(const TypeName& type, const TypeTable& types);
}
