#pragma once

#include "Blueprint/UserWidget.h"
#include "SamplePlayerDisplay.generated.h"

class AActor;

/** Tells players how they are, what they look at, what the build gun offers them, and what they can shoot with. Content gives it a text for each. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USamplePlayerDisplay : public UUserWidget
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	void NativeTick(const FGeometry& geometry, float deltaTime) override;
	void NativeDestruct() override;

private:
	UFUNCTION()
	void ShowLookedAt(bool isValid, AActor* actor);

	int32 ShownHealth = -1;
	FString ShownBuilding;
	FString ShownAmmunition;
};
