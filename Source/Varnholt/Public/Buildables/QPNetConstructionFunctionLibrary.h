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
	 * Server: returns the object for which the player's client uses the GUID, or null. The caller has to set constructionID.NetPlayerID to
	 * the player who owns the connection, because the client may send a wrong player.
	 */
	static UObject* GetObjectFromNetGUID(
		const UNetDriver* netDriver, const FNetConstructionID& constructionID, FNetworkGUID guid);
};
