#pragma once

#include "Containers/String.h"

namespace UE::Net
{
	/**
	 * Returns the version that server and client compare, for example "dev ac04dabc". The second part is a hash of all remote functions and
	 * replicated members, because messages contain only their numbers. Builds with other numbers misunderstand each other.
	 */
	ENGINE_API FString GetInterfaceVersion();
}
