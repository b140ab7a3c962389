#pragma once

#include "Engine/DeveloperSettings.h"
#include "UObject/Class.h"
#include "QPNarrativeSettings.generated.h"

/** How players receive the messages of the story. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPNarrativeSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPNarrativeSettings* Get() { return GetDefault<UQPNarrativeSettings>(); }

	/** Default distance for EMS_ShareOnProximity. Players within this distance of the player who triggered a message hear it, too. */
	UPROPERTY(EditAnywhere, Config)
	float mDefaultMessageSharingDistance = 1000.f;
	/** Maximum number of messages in the queue. Has to be configured to at least 1, otherwise no message is played. */
	UPROPERTY(EditAnywhere, Config)
	int32 mQueueLimit = 0;
	/** Seconds after a message during which messages with mBlockedByCooldown are dropped. */
	UPROPERTY(EditAnywhere, Config)
	float mMessageCooldown = 600.f;
};
