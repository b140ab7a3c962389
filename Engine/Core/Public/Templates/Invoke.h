#pragma once

#include "Templates/Utility.h"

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

	template <typename Class, typename Member, typename Target, typename... Args>
	FORCEINLINE constexpr decltype(auto) InvokeMember(Member Class::*member, Target&& target, Args&&... args)
	{
		if constexpr (std::is_function_v<Member>)
		{
			return (Dereference<Class>(static_cast<Target&&>(target)).*member)(static_cast<Args&&>(args)...);
		}
		else
		{
			return (Dereference<Class>(static_cast<Target&&>(target)).*member);
		}
	}
}

/** Calls a function or callable object, a method of the first argument, or reads a member of it. */
template <typename Function, typename... Args>
FORCEINLINE constexpr decltype(auto) Invoke(Function&& function, Args&&... args)
{
	if constexpr (std::is_member_pointer_v<std::decay_t<Function>>)
	{
		return UE::Private::InvokeMember(function, static_cast<Args&&>(args)...);
	}
	else
	{
		return static_cast<Function&&>(function)(static_cast<Args&&>(args)...);
	}
}
