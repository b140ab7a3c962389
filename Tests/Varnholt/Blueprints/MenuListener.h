#pragma once

#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "MenuListener.generated.h"

/** Builds a menu of all blueprints whenever one of them was updated. */
UCLASS()
class UMenuListener : public UObject
{
	GENERATED_BODY()
public:
	UFUNCTION()
	void OnUpdated(UQPBlueprintDescriptor* blueprint)
	{
		Menu.Reset();
		for (const UQPBlueprintDescriptor* const listed :
			CastChecked<AQPBlueprintSubsystem>(blueprint->GetOuter())->GetBlueprintsInMenuOrder())
		{
			Menu += listed->GetBlueprintNameAsString() + TEXT(" ");
		}
	}

	FString Menu;
};
