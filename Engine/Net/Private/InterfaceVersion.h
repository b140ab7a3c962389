#pragma once

#include "Containers/String.h"

namespace UE::Net
{
	/**
	 * Returns the version that server and client compare, for example "dev ac04dabc-5e11f00d". The second part is a hash of all remote
	 * functions and replicated members. Messages identify these only by number, so server and client need the same ones. The last part is a
	 * checksum of the content. With different content, players would see wrong values, such as prices.
	 */
	ENGINE_API FString GetInterfaceVersion();
}
