#pragma once

class UChaosWheeledVehicleMovementComponent;
class USkeletalMesh;

/**
 * The mesh of a lorry with its origin on the ground. The wheels have bodies, too, as if its physics asset had been made for a ragdoll.
 */
USkeletalMesh* MakeTestTruckMesh();
/** Five tonnes on four wheels; the rear ones are driven, the front ones steer. A component with a physics state needs a new one afterwards. */
void SetUpTestTruck(UChaosWheeledVehicleMovementComponent& movement);
