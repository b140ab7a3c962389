#include "PropertyTypes.h"

#include <algorithm>

namespace HeaderTool
{
	namespace
	{
		struct Pair
		{
			std::string_view Written;
			std::string_view Meaning;
		};

		constexpr Pair Values[] = {{"bool", "Bool"}, {"int8", "Int8"}, {"int16", "Int16"}, {"int32", "Int"}, {"int64", "Int64"},
			{"uint8", "Byte"}, {"uint16", "UInt16"}, {"uint32", "UInt32"}, {"uint64", "UInt64"}, {"float", "Float"},
			{"double", "Double"}, {"FName", "Name"}, {"FString", "Str"}, {"FText", "Text"}};

		constexpr Pair References[] = {{"TObjectPtr", "Object"}, {"TSubclassOf", "Class"}, {"TWeakObjectPtr", "WeakObject"},
			{"TSoftObjectPtr", "SoftObject"}, {"TSoftClassPtr", "SoftClass"}, {"TScriptInterface", "Interface"}};

		/** Types that are often used by mistake, with the types that replace them. */
		constexpr Pair Foreign[] = {{"int", "int32"}, {"unsigned", "uint32"}, {"long", "int64"}, {"short", "int16"},
			{"char", "int8"}, {"size_t", "uint64"}, {"int8_t", "int8"}, {"int16_t", "int16"}, {"int32_t", "int32"},
			{"int64_t", "int64"}, {"uint8_t", "uint8"}, {"uint16_t", "uint16"}, {"uint32_t", "uint32"}, {"uint64_t", "uint64"},
			{"std::string", "FString"}, {"std::vector", "TArray"}, {"std::map", "TMap"}, {"std::unordered_map", "TMap"},
			{"std::set", "TSet"}, {"std::shared_ptr", "TObjectPtr"}, {"std::weak_ptr", "TWeakObjectPtr"}};

		template <size_t N>
		const Pair* FindPair(const Pair (&pairs)[N], std::string_view written)
		{
			const Pair* const found = std::find_if(pairs, pairs + N, [&](const Pair& pair) { return pair.Written == written; });
			return found == pairs + N ? nullptr : found;
		}

		[[noreturn]] void ThrowUnknown(const TypeName& type, const TypeTable& types)
		{
			const std::string written = "'" + type.ToValueText() + "' is not reflected";
			if (const Pair* const foreign = FindPair(Foreign, type.Name))
			{
				throw NotReflected{written + "; write " + std::string(foreign->Meaning)};
			}
			const std::string suggestion = Suggest(type.Name, types.GetNames());
			throw NotReflected{
				written + (suggestion.empty() ? "; mark the type (USTRUCT, UENUM, UCLASS) or drop the mark here" : suggestion),
				std::string(type.Name)};
		}

		/** Finds a class, or an interface by the name `UFoo` or `IFoo`. */
		const KnownType& FindClass(const TypeName& type, const TypeTable& types)
		{
			const KnownType* const known = types.Find(type.Name);
			if (!known)
			{
				ThrowUnknown(type, types);
			}
			if (known->Kind != TypeKind::Class && known->Kind != TypeKind::Interface)
			{
				throw NotReflected{"'" + std::string(type.Name) + "' is no class, so nothing can refer to it; hold it by value"};
			}
			return *known;
		}

		PropertyType GetReference(const TypeName& type, const TypeName& target, std::string_view kind, const TypeTable& types)
		{
			const KnownType& known = FindClass(target, types);
			const bool isNativeHalf = known.Kind == TypeKind::Interface && target.Name != known.Name;
			if (isNativeHalf != (kind == "Interface"))
			{
				throw NotReflected{isNativeHalf ? "'" + type.ToValueText() + "' is not reflected; write TScriptInterface<" +
													  std::string(target.Name) + ">"
												: "'" + type.ToValueText() + "' needs the native half of an interface"};
			}
			if (target.Name == "UClass" && kind == "Object")
			{
				return {"Class", types.Find("UObject")};
			}
			return {kind, &known};
		}

		PropertyType GetContainer(const TypeName& type, const TypeTable& types)
		{
			PropertyType container{type.Name.substr(1)};
			if (type.Arguments.size() != (type.Name == "TMap" ? 2u : 1u))
			{
				throw NotReflected{"'" + type.ToValueText() +
								   "' is not reflected; containers have the default allocator and keys of the default kind"};
			}
			for (const TypeName& argument : type.Arguments)
			{
				const PropertyType inner = GetPropertyType(argument, types);
				if (!inner.Inner.empty())
				{
					throw NotReflected{
						"'" + type.ToValueText() + "' holds containers; put the inner one into a struct of its own"};
				}
				container.Inner.push_back(&argument);
			}
			if (type.Name != "TArray")
			{
				container.Operations = "&TContainerOps<" + type.ToValueText() + ">::Ops";
			}
			return container;
		}
	}

	void CollectClasses(const TypeName& type, std::set<std::string_view>& classes)
	{
		if (type.Pointers > 0)
		{
			classes.insert(type.Name);
		}
		for (const TypeName& argument : type.Arguments)
		{
			if (FindPair(References, type.Name))
			{
				classes.insert(argument.Name);
			}
			CollectClasses(argument, classes);
		}
	}

	PropertyType GetPropertyType(const TypeName& type, const TypeTable& types)
	{
		if (type.Pointers == 1 && type.Arguments.empty())
		{
			return GetReference(type, type, "Object", types);
		}
		if (type.Pointers > 0)
		{
			ThrowUnknown(type, types);
		}
		if (const Pair* const value = FindPair(Values, type.Name))
		{
			return {value->Meaning};
		}
		if (const Pair* const reference = FindPair(References, type.Name); reference && type.Arguments.size() == 1)
		{
			return GetReference(type, type.Arguments[0], reference->Meaning, types);
		}
		if (type.Name == "TArray" || type.Name == "TMap" || type.Name == "TSet")
		{
			return GetContainer(type, types);
		}

		const bool isByte = type.Name == "TEnumAsByte" && type.Arguments.size() == 1;
		const KnownType* const known = types.Find(isByte ? type.Arguments[0].Name : type.Name);
		if (!known || (isByte && known->Kind != TypeKind::Enum))
		{
			ThrowUnknown(isByte ? type.Arguments[0] : type, types);
		}
		switch (known->Kind)
		{
		case TypeKind::Struct:
			return {"Struct", known};
		case TypeKind::Enum:
			return {isByte ? "Byte" : "Enum", known};
		case TypeKind::Delegate:
			return {"Delegate"};
		case TypeKind::MulticastDelegate:
			return {"MulticastDelegate"};
		default:
			throw NotReflected{"objects are not held by value; write " + std::string(type.Name) + "*"};
		}
	}
}
