#pragma once

#include "Engine/DeveloperSettings.h"
#include "UObject/Class.h"
#include "QPNarrativeSettings.generated.h"

/** How the story's messages come to players. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPNarrativeSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPNarrativeSettings* Get() { return GetDefault<UQPNarrativeSettings>(); }

	/** Whoever is that near to the player whom a message is for hears it too. */
	UPROPERTY(EditAnywhere, Config)
	float mDefaultMessageSharingDistance = 1000.f;
	/** So many messages wait for their turn at most; with 0 none can. */
	UPROPERTY(EditAnywhere, Config)
	int32 mQueueLimit = 0;
	/** Seconds after a message in which those that can wait are not heard. */
	UPROPERTY(EditAnywhere, Config)
	float mMessageCooldown = 600.f;
};
