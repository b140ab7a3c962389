#pragma once

#include "BuildGun/QPBuildGunState.h"
#include "SampleBuildList.generated.h"

class UQPBlueprintDescriptor;
enum class EMenuStateSection : uint8;

/**
 * The build gun's list of buildings, blueprints or paint, of which one is shown at a time. The wheel turns to the next, a click takes it;
 * the other button asks for its place on the hotbar.
 */
UCLASS()
class SAMPLESCRIPTS_API USampleBuildList : public UQPBuildGunState
{
	GENERATED_BODY()
public:
	void BeginState_Implementation() override;
	void Scroll_Implementation(int32 delta) override;
	void PrimaryFire_Implementation() override;
	void SecondaryFire_Implementation() override;

	/** Null as long as there is nothing. */
	TSubclassOf<UQPRecipe> GetRecipe() const { return Recipe; }
	/** Null while it lists something else. */
	UQPBlueprintDescriptor* GetBlueprint() const { return Blueprint; }

private:
	/** The player may want paint instead of buildings while it is open. */
	UFUNCTION()
	void HearSection(EMenuStateSection newMenuState);

	UPROPERTY()
	TSubclassOf<UQPRecipe> Recipe;
	UPROPERTY()
	TObjectPtr<UQPBlueprintDescriptor> Blueprint;
	UPROPERTY()
	TObjectPtr<UQPBlueprintDescriptor> LastBlueprint;
};
