#include "DraftingCamp.h"

#include "CampBuilder.h"
#include "Progression/QPSchematicManager.h"

void ADraftingCamp::BeginPlay()
{
	Super::BeginPlay();
	const FCampBuilder camp(*this);
	camp.BuildYard({0, -4000, 0});
	camp.BuildYard({0, 4000, 0});
	if (AQPSchematicManager* const schematics = AQPSchematicManager::Get(GetWorld()))
	{
		for (const TCHAR* const milestone : {TEXT("Progression/Milestone_Drawings"), TEXT("Progression/Milestone_Signs")})
		{
			schematics->GiveAccessToSchematic(LoadSample<UQPSchematic>(milestone), nullptr, false, true);
		}
	}
	Destroy();
}
