#pragma once

#include "GameFramework/Pawn.h"
#include "Interface/QPButtonHintBar.h"
#include "Pause.h"
#include "SampleKeyBar.generated.h"

class UInputAction;
class UInputMappingContext;
class UQPInputMappingContext;

/** By the names under which players change their keys. */
USTRUCT()
struct FSampleKeyList
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	TArray<FName> Actions;
};

/** Tells which keys do what, for the device that the player has in hand: by the widgets around the focus, or by the actions that it lists. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleKeyBar : public UQPButtonHintBar
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	void NativeTick(const FGeometry& geometry, float deltaTime) override;

private:
	UFUNCTION()
	void HearDevice(EInputDeviceType newDeviceType) { Refresh(); }
	UFUNCTION()
	void HearNewKey(FName actionName) { Refresh(); }
	/** A round menu opens, and each button means something else. */
	UFUNCTION()
	void HearOtherMeanings() { Refresh(); }
	void Refresh();

	TArray<FName> GetActions() const;
	/** Of what the player holds: tools bring keys of their own along. */
	TArray<FName> FindToolActions();

	/** By the names under which players change their keys. */
	UPROPERTY(EditAnywhere)
	TArray<FName> Actions;
	/** Told with them to players with a gamepad, as long as a button does them: those of a round menu do so only while it is open. */
	UPROPERTY(EditAnywhere)
	TArray<FName> GamepadActions;
	/** What does the same on a gamepad, where that is an action of its own. */
	UPROPERTY(EditAnywhere)
	TMap<FName, TObjectPtr<UInputAction>> GamepadTwins;
	/** For whoever sits in such a vehicle. */
	UPROPERTY(EditAnywhere)
	TMap<TSubclassOf<APawn>, FSampleKeyList> VehicleActions;
	/** Keys that are always there, and need not be told. Without any, the bar tells of no tool. */
	UPROPERTY(EditAnywhere)
	TArray<TObjectPtr<UInputMappingContext>> EverydayContexts;
	/** All those whose keys have names. */
	UPROPERTY(Transient)
	TArray<TObjectPtr<UQPInputMappingContext>> Contexts;
	TArray<FName> ToolActions;
	TArray<FName> Shown;
	FPause Pause;
	/** Whose keys are shown. */
	TWeakObjectPtr<APawn> Pawn;
};
