#pragma once

#include "Templates/Utility.h"

namespace UE::Private
{
	/** Returns the object itself, whether it is passed as a reference or as any kind of pointer. */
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

/** Calls a function or callable object. For a member pointer, calls the method of the first argument or reads its member. */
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
