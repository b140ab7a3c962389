#include "PhysicsEngine/PhysicsSettings.h"
#include "UObject/Class.h"

UPhysicsSettings* UPhysicsSettings::Get()
{
	return GetMutableDefault<UPhysicsSettings>();
}
