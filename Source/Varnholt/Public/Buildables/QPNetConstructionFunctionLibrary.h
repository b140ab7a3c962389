#pragma once

#include "Kismet/BlueprintFunctionLibrary.h"
#include "Misc/NetworkGuid.h"
#include "QPNetConstructionFunctionLibrary.generated.h"

class UNetDriver;
struct FNetConstructionID;

/** Helper functions with which a client sends references to the server, as network GUIDs that both know */
UCLASS()
class VARNHOLT_API UQPNetConstructionFunctionLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	/** Client: returns the GUID by which client and server identify the object. Invalid on the server. */
	static FNetworkGUID GetNetworkGUID(const UNetDriver* netDriver, const UObject* object);
	/**
	 * Server: returns the object for a player's GUID, or null. Clients may send a wrong constructionID.NetPlayerID, so the caller has to
	 * correct it first.
	 */
	static UObject* GetObjectFromNetGUID(
		const UNetDriver* netDriver, const FNetConstructionID& constructionID, FNetworkGUID guid);
};
