#pragma once

class UChaosWheeledVehicleMovementComponent;
class UClass;
class USkeletalMesh;

/** Returns the class of a five-tonne truck with four wheels, an AWheeledVehiclePawn. The rear wheels are driven, the front wheels steer. */
UClass* GetTestTruckClass();

// Parts of the truck, for vehicles of other classes

/** Creates the truck's mesh, with its origin on the ground. The wheels have physics bodies, too, as in a physics asset for a ragdoll. */
USkeletalMesh* MakeTestTruckMesh();
/** Has to be called before the component is registered. */
void SetUpTestTruck(UChaosWheeledVehicleMovementComponent& movement);
