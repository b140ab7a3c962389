#pragma once

#include "Kismet/BlueprintFunctionLibrary.h"
#include "Misc/NetworkGuid.h"
#include "QPNetConstructionFunctionLibrary.generated.h"

class UNetDriver;
struct FNetConstructionID;

/** How a client names to the server the things that it builds on: by the numbers that both know them by. */
UCLASS()
class VARNHOLT_API UQPNetConstructionFunctionLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	/** Invalid on the server. */
	static FNetworkGUID GetNetworkGUID(const UNetDriver* netDriver, const UObject* object);
	/**
	 * On the server: what that player's machine calls by the number, or null. Whoever receives a construction id fills in the player
	 * from the connection that it came by, and never trusts what it says.
	 */
	static UObject* GetObjectFromNetGUID(
		const UNetDriver* netDriver, const FNetConstructionID& constructionID, FNetworkGUID guid);
};
