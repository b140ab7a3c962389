#pragma once

#include "GameFramework/Pawn.h"
#include "Interface/QPButtonHintBar.h"
#include "SampleKeyBar.generated.h"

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
	void Refresh();

	const TArray<FName>& GetActions() const;

	/** By the names under which players change their keys. */
	UPROPERTY(EditAnywhere)
	TArray<FName> Actions;
	/** For whoever sits in such a vehicle. */
	UPROPERTY(EditAnywhere)
	TMap<TSubclassOf<APawn>, FSampleKeyList> VehicleActions;
	/** Whose keys are shown. */
	TWeakObjectPtr<APawn> Pawn;
};
