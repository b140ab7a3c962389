#pragma once

#include "CoreMinimal.h"
#include "Engine/EngineBaseTypes.h"
#include "UObject/Object.h"
#include "PendingNetGame.generated.h"

class UNetDriver;
struct FEncryptionKeyResponse;

/** A join that is under way: the host has been asked, and the old world still runs. */
UCLASS(Transient)
class ENGINE_API UPendingNetGame : public UObject
{
	GENERATED_BODY()

public:
	/** This machine's answer to the question for the key of the URL's encryption token. */
	void ReceiveKey(const FEncryptionKeyResponse& response);

	UPROPERTY()
	TObjectPtr<UNetDriver> NetDriver;
	/** Where the join goes. */
	FURL URL;
	/** Why it came to nothing. */
	FString ConnectionError;
};
