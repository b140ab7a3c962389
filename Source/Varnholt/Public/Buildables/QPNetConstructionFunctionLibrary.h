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
	 * Server: returns the object for a GUID that a player has sent, or null. constructionID.NetPlayerID has to be the ID of this player.
	 * Clients may send a wrong ID, so the caller has to correct it first.
	 */
	static UObject* GetObjectFromNetGUID(
		const UNetDriver* netDriver, const FNetConstructionID& constructionID, FNetworkGUID guid);
};
