#pragma once

#include "GameFramework/CheatManager.h"
#include "Items/QPItemDescriptor.h"
#include "Progression/QPGamePhase.h"
#include "ManyCheats.generated.h"

/** Has a cheat with a parameter of each supported type, and one with a type that cannot be entered. */
UCLASS()
class UManyCheats : public UCheatManagerExtension
{
	GENERATED_BODY()
public:
	UFUNCTION(CheatBoard)
	void AskMuch(TSubclassOf<UQPItemDescriptor> item, UQPGamePhase* phase, EResourceForm form, float amount, FName name)
	{
		Given = FString::Printf(TEXT("%s %s %d %.1f %s"), *UQPItemDescriptor::GetItemName(item).ToString(), *GetNameSafe(phase),
			int32(form), amount, *name.ToString());
	}
	UFUNCTION(CheatBoard)
	void AskForActor(AActor* actor) { Given = TEXT("an actor"); }

	FString Given;
};
