#pragma once

class UChaosWheeledVehicleMovementComponent;
class UClass;
class USkeletalMesh;

/** A lorry of five tonnes on four wheels: an AWheeledVehiclePawn. The rear wheels are driven, the front ones steer. */
UClass* GetTestTruckClass();

// Its parts, for vehicles of other classes

/** With the origin on the ground. The wheels have bodies, too, as if the physics asset had been made for a ragdoll. */
USkeletalMesh* MakeTestTruckMesh();
/** To call before the component is registered. */
void SetUpTestTruck(UChaosWheeledVehicleMovementComponent& movement);
