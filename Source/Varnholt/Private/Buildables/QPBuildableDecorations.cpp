#include "Buildables/QPBuildable.h"

#include "Components/SceneComponent.h"
#include "Environment/QPDecorationTemplate.h"
#include "Player/QPPlayerController.h"

// Components that exist only while a player is near, because players can touch them, but do not see them from afar

bool AQPBuildable::CreateDecoratorSignificantComponents(AQPPlayerController* controller)
{
	if (controller)
	{
		mActiveSignificantControllers.AddUnique(controller);
	}
	if (!mGeneratedSignificantComponents.IsEmpty() || !GetWorld())
	{
		return true;
	}
	for (USceneComponent* const part : AQPDecorationTemplate::GetSignificantComponentsFromSubclass(mDecoratorClass))
	{
		USceneComponent* const component = NewObject<USceneComponent>(this, part->GetClass(), NAME_None, RF_Transient, part);
		component->SetMobility(EComponentMobility::Static);
		component->SetupAttachment(RootComponent);
		component->SetRelativeTransform(part->GetRelativeTransform());
		component->RegisterComponent();
		ConfigureDynamicDecoratorComponent(component);
		mGeneratedSignificantComponents.Add(component);
	}
	return true;
}

void AQPBuildable::TryRemoveDecoratorSignificantComponents(AQPPlayerController* controller)
{
	// Also removes players who have left the game, because they do not unregister.
	mActiveSignificantControllers.RemoveAll(
		[controller](const TWeakObjectPtr<AQPPlayerController>& active) { return active == controller || !active.IsValid(); });
	if (mActiveSignificantControllers.IsEmpty())
	{
		RemoveDecoratorSignificantComponents();
	}
}

void AQPBuildable::RemoveDecoratorSignificantComponents()
{
	for (USceneComponent* const component : mGeneratedSignificantComponents)
	{
		if (IsValid(component))
		{
			component->DestroyComponent();
		}
	}
	mGeneratedSignificantComponents.Empty();
}
