#include "AkGameObject.h"

UAkGameObject::UAkGameObject(const FObjectInitializer& initializer) : Super(initializer) {}

void UAkGameObject::OnComponentDestroyed(bool destroyingHierarchy)
{
	Super::OnComponentDestroyed(destroyingHierarchy);
}
