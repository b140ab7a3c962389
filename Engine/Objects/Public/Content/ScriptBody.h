#pragma once

#include "Templates/Function.h"

#include <type_traits>

class UObject;

// Turns a typed C++ function into the body of a script function, which sees its parameters as a block of memory.

template <typename Function>
struct TScriptBodyOf;

template <typename Result, typename Self, typename... Parameters>
struct TScriptBodyOf<Result (*)(Self*, Parameters...)>
{
	template <typename Function>
	static void Call(const Function& function, UObject* object, void* block)
	{
		int32 end = 0;
		// Each parameter follows the one before, aligned, and the result comes last. The braces keep their order.
		FCall<Function>{function, static_cast<Self*>(object), block, end, *Next<Parameters>(block, end)...};
	}

private:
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

/** `function` takes the object, then the script function's parameters in order; out-parameters by reference. */
template <typename Function>
TFunction<void(UObject*, void*)> MakeScriptBody(Function function)
{
	if constexpr (std::is_pointer_v<Function>)
	{
		return [function](UObject* object, void* block) { TScriptBodyOf<Function>::Call(function, object, block); };
	}
	else
	{
		using Call = TScriptBodyOf<decltype(&Function::operator())>;
		return [function](UObject* object, void* block) { Call::Call(function, object, block); };
	}
}
