#include "CheatFluidBuildings.h"

#include "Machines/QPBuildableFactory.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Pipes/QPPipeSubsystem.h"
#include "VarnholtLog.h"

UQPPipeConnectionComponent* CheatFluids::FindConnection(const AQPBuildableFactory& building)
{
	TArray<UQPPipeConnectionComponent*> connections;
	building.GetComponents(connections);
	UE_CLOG(connections.IsEmpty(), LogPipes, Error, TEXT("%s needs one pipe connection and has %d: it does nothing."),
		*building.GetClass()->GetName(), connections.Num());
	// The connection of the class comes first. A damaged save may add others.
	return connections.IsEmpty() ? nullptr : connections[0];
}

void CheatFluids::Join(AQPBuildableFactory& building, FFluidBox& box, const UQPPipeConnectionComponent* connection)
{
	if (!connection)
	{
		return;
	}
	AQPPipeSubsystem* const pipes = AQPPipeSubsystem::Get(building.GetWorld());
	if (pipes && building.HasAuthority() && !building.GetBlueprintDesigner())
	{
		pipes->RegisterFluidIntegrant(Cast<IQPFluidIntegrantInterface>(&building));
	}
	box.MaxContent = 5.f;
	box.Height = 2.f;
	box.Elevation = box.LowElevation = box.HighElevation = float(connection->GetComponentLocation().Z * 0.01);
}

void CheatFluids::Leave(AQPBuildableFactory& building, const UQPPipeConnectionComponent* connection, EEndPlayReason::Type reason)
{
	AQPPipeSubsystem* const pipes = AQPPipeSubsystem::Get(building.GetWorld());
	if (pipes && connection && building.HasAuthority() && reason == EEndPlayReason::Destroyed)
	{
		pipes->UnregisterFluidIntegrant(Cast<IQPFluidIntegrantInterface>(&building));
	}
}

void CheatFluids::Measure(float& rate, float moved, float dt)
{
	constexpr float ShareOfSecond = 2.5f;
	if (dt > 0.f)
	{
		rate = FMath::Lerp(rate, moved / dt, FMath::Min(ShareOfSecond * dt, 1.f));
	}
}
