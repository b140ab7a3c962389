#pragma once

#include "BuildGun/QPBuildGunState.h"
#include "SampleBuildList.generated.h"

class UQPBlueprintDescriptor;
enum class EMenuStateSection : uint8;

/**
 * Build gun state in which the player chooses a building, blueprint or paint. Shows one entry at a time.
 *
 * The mouse wheel shows the next entry, the primary button selects it, and the secondary button assigns it to a hotbar slot.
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

	/** Returns true if the list shows something that the player can choose. */
	bool HasEntry() const { return Recipe || Blueprint; }
	/** Null until the list has shown a building or paint. */
	TSubclassOf<UQPRecipe> GetRecipe() const { return Recipe; }
	/** Null unless the list shows blueprints. */
	UQPBlueprintDescriptor* GetBlueprint() const { return Blueprint; }

private:
	/** Called when the player switches between buildings, blueprints and paints while the list is open. */
	UFUNCTION()
	void HearSection(EMenuStateSection newMenuState);

	UPROPERTY()
	TSubclassOf<UQPRecipe> Recipe;
	UPROPERTY()
	TObjectPtr<UQPBlueprintDescriptor> Blueprint;
	UPROPERTY()
	TObjectPtr<UQPBlueprintDescriptor> LastBlueprint;
};
