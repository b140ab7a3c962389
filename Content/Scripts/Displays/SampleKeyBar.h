#pragma once

#include "GameFramework/Pawn.h"
#include "Interface/QPButtonHintBar.h"
#include "Pause.h"
#include "SampleKeyBar.generated.h"

class UInputAction;
class UInputMappingContext;
class UQPInputMappingContext;

/** A list of actions, given by their mapping names. */
USTRUCT()
struct FSampleKeyList
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	TArray<FName> Actions;
};

/** Shows key hints for the active input device: those of the focused widgets, or of the actions listed below, depending on mMode. */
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
	/** Called when the mappings change, for example when a radial menu opens. */
	UFUNCTION()
	void HearOtherMeanings() { Refresh(); }
	void Refresh();

	TArray<FName> GetActions() const;
	/** Returns the actions of the input contexts that the tool in the player's hands has added. */
	TArray<FName> FindToolActions();

	/** Mapping names of the actions to show, unless the tool or vehicle in use has actions of its own. */
	UPROPERTY(EditAnywhere)
	TArray<FName> Actions;
	/**
	 * Additional actions for players with a gamepad. An action is only shown while a button is mapped to it. For actions of a radial menu,
	 * this is the case while the menu is open.
	 */
	UPROPERTY(EditAnywhere)
	TArray<FName> GamepadActions;
	/** Actions to show instead for players with a gamepad, by the mapping name of the replaced action. */
	UPROPERTY(EditAnywhere)
	TMap<FName, TObjectPtr<UInputAction>> GamepadTwins;
	/** Actions to show while the player sits in a vehicle of that class. */
	UPROPERTY(EditAnywhere)
	TMap<TSubclassOf<APawn>, FSampleKeyList> VehicleActions;
	/** Input contexts that are always active, and so do not belong to a tool. If empty, the bar ignores tools. */
	UPROPERTY(EditAnywhere)
	TArray<TObjectPtr<UInputMappingContext>> EverydayContexts;
	/** All input contexts with mapping names. Cached. */
	UPROPERTY(Transient)
	TArray<TObjectPtr<UQPInputMappingContext>> Contexts;
	TArray<FName> ToolActions;
	TArray<FName> Shown;
	FPause Pause;
	/** Pawn whose keys are shown. */
	TWeakObjectPtr<APawn> Pawn;
};
