#pragma once

#include "Containers/String.h"

namespace UE::Net
{
	/**
	 * Returns the version that server and client compare, for example "dev ac04dabc". The second part is a hash of all remote functions and
	 * replicated members. Messages identify these only by number, so server and client need the same ones.
	 */
	ENGINE_API FString GetInterfaceVersion();
}
