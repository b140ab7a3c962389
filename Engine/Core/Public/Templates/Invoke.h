#pragma once

#include "Templates/Utility.h"

/** Calls a function or callable object. */
template <typename Function, typename... Args>
requires(!std::is_member_pointer_v<std::decay_t<Function>>) FORCEINLINE constexpr decltype(auto)
	Invoke(Function&& function, Args&&... args)
{
	return static_cast<Function&&>(function)(static_cast<Args&&>(args)...);
}

namespace UE::Private
{
	/** The object itself, be it given by reference or by some pointer. */
	template <typename Class, typename Target>
	FORCEINLINE constexpr decltype(auto) Dereference(Target&& target)
	{
		if constexpr (std::is_base_of_v<Class, std::remove_cvref_t<Target>>)
		{
			return static_cast<Target&&>(target);
		}
		else
		{
			return *static_cast<Target&&>(target);
		}
	}
}

/** Calls a method of an object. */
template <typename Class, typename Member, typename Target, typename... Args>
requires std::is_function_v<Member> FORCEINLINE constexpr decltype(auto) Invoke(
	Member Class::*method, Target&& target, Args&&... args)
{
	return (UE::Private::Dereference<Class>(static_cast<Target&&>(target)).*method)(static_cast<Args&&>(args)...);
}

/** Reads a member variable of an object. */
template <typename Class, typename Member, typename Target>
requires(!std::is_function_v<Member>) FORCEINLINE constexpr decltype(auto) Invoke(Member Class::*member, Target&& target)
{
	return (UE::Private::Dereference<Class>(static_cast<Target&&>(target)).*member);
}
