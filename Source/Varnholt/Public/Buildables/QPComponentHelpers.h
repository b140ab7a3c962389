#pragma once

#include "Delegates/Delegate.h"
#include "Templates/SubclassOf.h"

class AActor;
class UActorComponent;
class USceneComponent;
class UStaticMeshComponent;

/**
 * Makes the counterpart of one component: attaches it to the parent, at the socket, and returns it. Null leaves out the component and all
 * that hangs from it.
 */
DECLARE_DELEGATE_RetVal_FourParams(USceneComponent*, FQPComponentDuplicator, USceneComponent* /*attachParent*/,
	UActorComponent* /*componentTemplate*/, const FName& /*componentName*/, const FName& /*attachSocketName*/);

/** For previews: what would an actor of a class look like, without one? */
struct VARNHOLT_API QPComponentHelpers
{
	/**
	 * Asks for a counterpart of each of the class's components, from the root down, and makes a mesh for each that it draws as an
	 * instance. All of it hangs from the given root in the end.
	 */
	static void DuplicateComponents(TSubclassOf<AActor> actorClass, USceneComponent* defaultRoot,
		const FQPComponentDuplicator& duplicator, TArray<UStaticMeshComponent*>* out_instanceMeshes = nullptr,
		FName rootSocketName = NAME_None);
};
