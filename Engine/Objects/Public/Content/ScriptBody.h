#pragma once

#include "UObject/NoExportTypes.h"
#include "UObject/Property.h"

#include <type_traits>

// Converts a typed C++ function to the body of a script function. A body receives its parameters as a block of memory. The types of the
// parameters are stored together with the body, and have to match those of the event for which it is used. Otherwise the body could read
// beyond the end of the block.

template <typename T>
class TEnumAsByte;
template <typename T>
struct TObjectPtr;
template <typename T>
class TScriptInterface;
template <typename T>
class TSubclassOf;
template <typename T>
struct TSoftClassPtr;

/** Checks whether a parameter of a script function can be read as the C++ type T. */
template <typename T>
struct TScriptValue
{
	static bool Fits(const FProperty& property)
	{
		if constexpr (std::is_same_v<T, bool>)
		{
			return property.IsA<FBoolProperty>();
		}
		else if constexpr (std::is_enum_v<T>)
		{
			return property.GetElementSize() == sizeof(T) && (property.IsA<FEnumProperty>() || property.IsA<FByteProperty>());
		}
		else if constexpr (std::is_arithmetic_v<T>)
		{
			return property.GetElementSize() == sizeof(T) && property.IsA<FNumericProperty>() &&
				   static_cast<const FNumericProperty&>(property).IsFloatingPoint() == std::is_floating_point_v<T>;
		}
		else if constexpr (std::is_same_v<T, UClass*>)
		{
			return property.IsA<FClassProperty>();
		}
		else if constexpr (std::is_pointer_v<T>)
		{
			const FObjectProperty* const object = CastField<FObjectProperty>(&property);
			return object && object->PropertyClass->IsChildOf(std::remove_cv_t<std::remove_pointer_t<T>>::StaticClass());
		}
		else if constexpr (std::is_same_v<T, FName>)
		{
			return property.IsA<FNameProperty>();
		}
		else if constexpr (std::is_same_v<T, FString>)
		{
			return property.IsA<FStrProperty>();
		}
		else if constexpr (std::is_same_v<T, FText>)
		{
			return property.IsA<FTextProperty>();
		}
		else
		{
			const FStructProperty* const value = CastField<FStructProperty>(&property);
			return value && value->Struct == StaticStruct<T>();
		}
	}
};

template <typename T>
struct TScriptValue<TEnumAsByte<T>> : TScriptValue<uint8>
{
};
template <typename T>
struct TScriptValue<TObjectPtr<T>> : TScriptValue<T*>
{
};
template <typename T>
struct TScriptValue<TSubclassOf<T>> : TScriptValue<UClass*>
{
};
template <typename T>
struct TScriptValue<TSoftClassPtr<T>>
{
	static bool Fits(const FProperty& property) { return property.IsA<FSoftClassProperty>(); }
};
template <typename T>
struct TScriptValue<TScriptInterface<T>>
{
	static bool Fits(const FProperty& property) { return property.IsA<FInterfaceProperty>(); }
};
template <typename T>
struct TScriptValue<TArray<T>>
{
	static bool Fits(const FProperty& property)
	{
		const FArrayProperty* const array = CastField<FArrayProperty>(&property);
		return array && TScriptValue<T>::Fits(*array->Inner);
	}
};

/** Types of the parameters and the result of a C++ function that implements a script function. */
struct FScriptBodySignature
{
	using FFits = bool (*)(const FProperty& property);

	UClass* (*Self)();
	/** One function for each parameter, which checks whether a property has the right type. Null marks the end. */
	const FFits* Parameters;
	/** Function that checks the type of the result. Null if the C++ function returns nothing. */
	FFits Result;

	/** Returns why the C++ function does not fit the script function `event` of the class `type`, or an empty string. */
	ENGINE_API FString FindDifference(const UStruct* event, const UClass& type) const;
};

/** Body of a script function with its signature. The signature is null for a body that examines its parameters itself. */
struct FTypedScriptBody
{
	FTypedScriptBody() = default;
	FTypedScriptBody(FScriptBody run, const FScriptBodySignature* signature = nullptr) : Run(MoveTemp(run)), Signature(signature)
	{
	}

	FScriptBody Run;
	const FScriptBodySignature* Signature = nullptr;
};

template <typename Function>
struct TScriptBodyOf;

template <typename Result, typename Self, typename... Parameters>
struct TScriptBodyOf<Result (*)(Self*, Parameters...)>
{
	template <typename Function>
	static void Call(const Function& function, UObject* object, void* block)
	{
		int32 end = 0;
		// The braces ensure that the parameters are read from left to right.
		FCall<Function>{function, static_cast<Self*>(object), block, end, *Next<Parameters>(block, end)...};
	}

	static const FScriptBodySignature* GetSignature()
	{
		static constexpr FScriptBodySignature::FFits parameters[] = {
			&TScriptValue<std::remove_cvref_t<Parameters>>::Fits..., nullptr};
		static constexpr FScriptBodySignature signature = {&std::remove_cv_t<Self>::StaticClass, parameters, GetResult()};
		return &signature;
	}

private:
	static constexpr FScriptBodySignature::FFits GetResult()
	{
		if constexpr (std::is_void_v<Result>)
		{
			return nullptr;
		}
		else
		{
			return &TScriptValue<std::remove_cvref_t<Result>>::Fits;
		}
	}

	template <typename T>
	static std::remove_cvref_t<T>* Next(void* block, int32& end)
	{
		using Value = std::remove_cvref_t<T>;
		const int32 start = (end + int32(alignof(Value)) - 1) & -int32(alignof(Value));
		end = start + sizeof(Value);
		return reinterpret_cast<Value*>(static_cast<uint8*>(block) + start);
	}

	template <typename Function>
	struct FCall
	{
		FCall(const Function& function, Self* self, void* block, int32& end, std::remove_cvref_t<Parameters>&... parameters)
		{
			if constexpr (std::is_void_v<Result>)
			{
				function(self, static_cast<Parameters>(parameters)...);
			}
			else
			{
				*Next<Result>(block, end) = function(self, static_cast<Parameters>(parameters)...);
			}
		}
	};
};

template <typename Class, typename Result, typename... Arguments>
struct TScriptBodyOf<Result (Class::*)(Arguments...) const> : TScriptBodyOf<Result (*)(Arguments...)>
{
};

/** Creates the body of a script function from a C++ function, whose first parameter is the object. Output parameters are references. */
template <typename Function>
FTypedScriptBody MakeScriptBody(Function function)
{
	if constexpr (std::is_pointer_v<Function>)
	{
		using Body = TScriptBodyOf<Function>;
		return {[function](UObject* object, void* block) { Body::Call(function, object, block); }, Body::GetSignature()};
	}
	else
	{
		using Body = TScriptBodyOf<decltype(&Function::operator())>;
		return {[function](UObject* object, void* block) { Body::Call(function, object, block); }, Body::GetSignature()};
	}
}
