#pragma once

#include "Character/QPCharacterBase.h"
#include "QPCreature.generated.h"

/** A wild creature, controlled by an AQPCreatureController. */
UCLASS(Abstract)
class VARNHOLT_API AQPCreature : public AQPCharacterBase
{
	GENERATED_BODY()
public:
	explicit AQPCreature(const FObjectInitializer& initializer = FObjectInitializer::Get());
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;

	/** Returns true for spider-like creatures, which the game rules can forbid. */
	bool IsArachnid() const { return mIsArachnid; }
	/** Returns true if homing weapons should only aim at the creature if there is no other target. */
	bool IsProtected() const { return mIsProtected; }
	/** Distance at which the creature notices players, in cm. 0 if it only reacts to attacks. */
	float GetAggroDistance() const { return mAggroDistance; }

protected:
	void Died(AActor* thisActor) override;

	UPROPERTY(EditDefaultsOnly)
	bool mIsArachnid = false;
	UPROPERTY(EditDefaultsOnly)
	bool mIsProtected = false;
	UPROPERTY(EditDefaultsOnly)
	float mAggroDistance = 0.f;

private:
	/** Hides a spider-like creature on the computer of a player who does not want to see any. */
	UFUNCTION()
	void OnArachnophobiaModeChanged(bool isArachnophobiaMode);
};
