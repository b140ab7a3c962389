#pragma once

#include "Templates/Utility.h"

namespace UE::Private
{
	template <typename Function>
	struct TScopeExit
	{
		Function AtEnd;
		~TScopeExit() { AtEnd(); }
	};

	struct FScopeExitSyntax
	{
		template <typename Function>
		TScopeExit<Function> operator+(Function&& function) const
		{
			return {static_cast<Function&&>(function)};
		}
	};
}

/** Runs a block however its scope is left: ON_SCOPE_EXIT { Close(); }; */
#define ON_SCOPE_EXIT const auto PREPROCESSOR_JOIN(ScopeExit, __LINE__) = ::UE::Private::FScopeExitSyntax() + [&]()
