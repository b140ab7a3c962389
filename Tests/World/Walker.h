#pragma once

#include "Engine/HitResult.h"
#include "GameFramework/Character.h"
#include "Walker.generated.h"

/** A character that walks without a controller. Records its landings, and passes its messages to the test instead of a connection. */
UCLASS()
class AWalker : public ACharacter
{
	GENERATED_BODY()

public:
	explicit AWalker(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void Landed(const FHitResult& hit) override;
	void ServerMove_Implementation(const TArray<FCharacterMove>& moves) override;
	void ClientAckMove_Implementation(double timeStamp) override;
	void ClientAdjustPosition_Implementation(const FCharacterMoveCorrection& correction) override;

	double GetFeet() const;

	TArray<double> LandingSpeeds;
	/** Receives this character's network messages, and may run them on the other character. */
	TFunction<void(TFunction<void(AWalker&)>)> Send;
	int32 NumCorrections = 0;
};
