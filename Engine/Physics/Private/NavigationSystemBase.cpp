#include "AI/NavigationSystemBase.h"

#include "AI/Navigation/NavigationRelevantData.h"
#include "Components/PrimitiveComponent.h"
#include "Engine/World.h"
#include "GameFramework/Actor.h"
#include "NavAreas/NavArea.h"

void FCompositeNavModifier::CreateAreaModifiers(const UPrimitiveComponent* component, TSubclassOf<UNavArea> areaClass)
{
	Areas.Add({component->Bounds.GetBox(), areaClass});
}

TSubclassOf<UNavArea> FNavigationSystem::GetDefaultWalkableArea()
{
	return UNavArea_Default::StaticClass();
}

void FNavigationSystem::UpdateActorData(AActor& actor)
{
	UNavigationSystemBase* const system = actor.GetWorld() ? actor.GetWorld()->GetNavigationSystem() : nullptr;
	if (system)
	{
		system->UpdateActorData(actor);
	}
}
