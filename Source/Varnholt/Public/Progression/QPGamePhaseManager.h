#pragma once

#include "Framework/QPSubsystem.h"
#include "Progression/QPGamePhase.h"
#include "QPGamePhaseManager.generated.h"

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnGamePhaseChanged, EGamePhase, gamePhase);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnCurrentGamePhaseUpdated, UQPGamePhase*, currentGamePhase);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnTargetGamePhaseUpdated, UQPGamePhase*, targetGamePhase);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnGameCompleted);

/** Leads the game from phase to phase as their costs are paid. */
UCLASS(Abstract)
class VARNHOLT_API AQPGamePhaseManager : public AQPSubsystem
{
	GENERATED_BODY()
public:
	static AQPGamePhaseManager* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPGamePhaseManager* Get(const UObject* worldContext);

	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Null before the first one. */
	UFUNCTION(BlueprintPure)
	UQPGamePhase* GetCurrentGamePhase() const { return mCurrentGamePhase; }
	UFUNCTION(BlueprintPure)
	EGamePhase GetGamePhase() const { return mCurrentGamePhase ? mCurrentGamePhase->mGamePhase : EGamePhase::EGP_NA; }

	/** Server. */
	UPROPERTY(BlueprintAssignable)
	FOnGamePhaseChanged mOnGamePhaseChanged;
	/** On every machine, as the next ones. */
	UPROPERTY(BlueprintAssignable)
	FOnCurrentGamePhaseUpdated mOnCurrentGamePhaseUpdated;
	UPROPERTY(BlueprintAssignable)
	FOnTargetGamePhaseUpdated mOnTargetGamePhaseUpdated;
	UPROPERTY(BlueprintAssignable)
	FOnGameCompleted mOnGameCompleted;

private:
	UPROPERTY(EditDefaultsOnly, SaveGame, Replicated)
	TObjectPtr<UQPGamePhase> mCurrentGamePhase;
};
