#pragma once

#include "CoreMinimal.h"
#include "Engine/EngineBaseTypes.h"
#include "UObject/Object.h"
#include "PendingNetGame.generated.h"

class UNetDriver;
struct FEncryptionKeyResponse;

/** A connection attempt that is in progress. Meanwhile, the client stays in its old world. */
UCLASS(Transient)
class ENGINE_API UPendingNetGame : public UObject
{
	GENERATED_BODY()

public:
	/** Receives the encryption key from the game instance, or the reason why there is none. */
	void ReceiveKey(const FEncryptionKeyResponse& response);

	UPROPERTY()
	TObjectPtr<UNetDriver> NetDriver;
	FURL URL;
	FString ConnectionError;
};
