#pragma once

#include "Delegates/Delegate.h"
#include "Templates/SubclassOf.h"

class AActor;
class UActorComponent;
class USceneComponent;
class UStaticMeshComponent;

/**
 * Creates the copy of one component, attaches it to the parent at the socket, and returns it. Returning null skips the component and
 * everything attached to it.
 */
DECLARE_DELEGATE_RetVal_FourParams(USceneComponent*, FQPComponentDuplicator, USceneComponent* /*attachParent*/,
	UActorComponent* /*componentTemplate*/, const FName& /*componentName*/, const FName& /*attachSocketName*/);

/** Helper functions for previews, which show what an actor of a class looks like without spawning one */
struct VARNHOLT_API QPComponentHelpers
{
	/** Copies the components of a class with the duplicator, and attaches them to defaultRoot. Adds a component for each instanced mesh. */
	static void DuplicateComponents(TSubclassOf<AActor> actorClass, USceneComponent* defaultRoot,
		const FQPComponentDuplicator& duplicator, TArray<UStaticMeshComponent*>* out_instanceMeshes = nullptr,
		FName rootSocketName = NAME_None);
};
