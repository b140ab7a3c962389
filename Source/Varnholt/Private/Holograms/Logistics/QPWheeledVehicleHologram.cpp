#include "Holograms/Logistics/QPWheeledVehicleHologram.h"

#include "CollisionShape.h"
#include "Engine/OverlapResult.h"
#include "Engine/World.h"
#include "Holograms/QPConstructDisqualifiers.h"

void AQPWheeledVehicleHologram::CheckValidPlacement()
{
	constexpr float Near = 100.f;
	Super::CheckValidPlacement();
	FCollisionResponseParams response(ECR_Ignore);
	response.CollisionResponse.SetResponse(ECC_Vehicle, ECR_Overlap);
	TArray<FOverlapResult> overlaps;
	GetWorld()->OverlapMultiByChannel(overlaps, GetVehicleTransform().GetLocation(), FQuat::Identity, ECC_Vehicle,
		FCollisionShape::MakeSphere(Near), FCollisionQueryParams::DefaultQueryParam, response);
	if (!overlaps.IsEmpty())
	{
		// The new truck would drop onto the roof of the vehicle that is already here.
		AddConstructDisqualifier(UQPCDEncroachingVehicle::StaticClass());
	}
}
