#include "Components/PrimitiveComponent.h"
#include "Components/SceneCaptureComponent2D.h"
#include "GameFramework/Actor.h"

void USceneCaptureComponent::ShowOnlyActorComponents(AActor* actor, bool includeFromChildActors)
{
	if (!actor)
	{
		return;
	}
	for (UActorComponent* const component : actor->GetComponents())
	{
		if (UPrimitiveComponent* const primitive = Cast<UPrimitiveComponent>(component))
		{
			ShowOnlyComponents.Add(primitive);
		}
	}
	if (includeFromChildActors)
	{
		TArray<AActor*> children;
		actor->GetAttachedActors(children);
		for (AActor* const child : children)
		{
			ShowOnlyActorComponents(child, true);
		}
	}
}
