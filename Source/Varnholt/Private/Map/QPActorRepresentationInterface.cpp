#include "Map/QPActorRepresentationInterface.h"

#include "Map/QPActorRepresentationManager.h"

/**
 * Returns the manager of the map marks. Null on clients. Checks the authority of the manager and not of the actor, because clients have
 * authority over actors that were torn off.
 */
static AQPActorRepresentationManager* FindServersManager(const UObject* actor)
{
	AQPActorRepresentationManager* const manager = AQPActorRepresentationManager::Get(actor);
	return manager && manager->HasAuthority() ? manager : nullptr;
}

bool IQPActorRepresentationInterface::AddAsRepresentation()
{
	AActor* const actor = CastChecked<AActor>(_getUObject());
	AQPActorRepresentationManager* const manager = FindServersManager(actor);
	return manager && manager->CreateAndAddNewRepresentation(actor);
}

bool IQPActorRepresentationInterface::UpdateRepresentation()
{
	AActor* const actor = CastChecked<AActor>(_getUObject());
	AQPActorRepresentationManager* const manager = FindServersManager(actor);
	return manager && manager->UpdateRepresentationOfActor(actor);
}

bool IQPActorRepresentationInterface::RemoveAsRepresentation()
{
	AActor* const actor = CastChecked<AActor>(_getUObject());
	AQPActorRepresentationManager* const manager = FindServersManager(actor);
	return manager && manager->RemoveRepresentationOfActor(actor);
}
