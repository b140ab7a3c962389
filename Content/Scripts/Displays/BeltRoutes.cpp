#include "BeltRoutes.h"

#include "Conveyors/QPBuildableConveyorAttachment.h"
#include "Conveyors/QPBuildableConveyorBase.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "ThingNames.h"

/** Returns the connection that is joined to `end`. Searches by location on clients, which do not receive the connected component. */
static const UQPFactoryConnectionComponent* FindPartner(const UQPFactoryConnectionComponent& end)
{
	constexpr double Touching = 10.;
	constexpr float Near = 200.f;
	if (end.GetConnection() || !end.IsConnected())
	{
		return end.GetConnection();
	}
	TArray<UQPFactoryConnectionComponent*> others;
	UQPFactoryConnectionComponent::FindAllOverlappingConnections(
		others, end.GetWorld(), end.GetConnectorLocation(), Near, end.GetConnector(), end.GetCompatibleSnapDirection());
	// If a splitter was placed on a belt, the two parts of the belt end in the middle of the splitter.
	const auto isInside = [](const UQPFactoryConnectionComponent& belt, const UQPFactoryConnectionComponent& connection)
	{
		return connection.GetOwner()->IsA<AQPBuildableConveyorAttachment>() &&
			   FVector::Dist(belt.GetConnectorLocation(), connection.GetOwner()->GetActorLocation()) < Touching;
	};
	const UQPFactoryConnectionComponent* partner = nullptr;
	int32 bestMatch = 0;
	for (const UQPFactoryConnectionComponent* const other : others)
	{
		// Belts end at the connector of a machine, and lifts in front of its clearance.
		const auto touches = [&](bool withClearance)
		{ return FVector::Dist(other->GetConnectorLocation(withClearance), end.GetConnectorLocation(withClearance)) < Touching; };
		const int32 match = other->IsSnapOnly() || other->GetOwner() == end.GetOwner() ? 0
							: isInside(end, *other)                                    ? 3
							: touches(false) || touches(true)                          ? 2
							: isInside(*other, end)                                    ? 1
																					   : 0;
		partner = match > bestMatch ? other : partner;
		bestMatch = FMath::Max(match, bestMatch);
	}
	return partner;
}

/** Follows the belts from this connection to the next building. Returns its name, or "nothing" if the last belt has a free end. */
static FString FindOtherEnd(const UQPFactoryConnectionComponent* end)
{
	// Belts can form a ring.
	constexpr int32 MostBelts = 100;
	for (int32 index = 0; index < MostBelts && end->IsConnected(); ++index)
	{
		const UQPFactoryConnectionComponent* const partner = FindPartner(*end);
		const AQPBuildableConveyorBase* const belt = partner ? Cast<AQPBuildableConveyorBase>(partner->GetOwner()) : nullptr;
		if (!belt)
		{
			// Clients do not know distant buildings.
			return partner ? GetFullName(*partner->GetOwner()) : FString(TEXT("a distant building"));
		}
		end = partner == belt->GetConnection0() ? belt->GetConnection1() : belt->GetConnection0();
	}
	return TEXT("nothing");
}

FString TellBeltRoutes(const AActor& building)
{
	TArray<FString> sources, targets;
	building.ForEachComponent<UQPFactoryConnectionComponent>(false,
		[&](const UQPFactoryConnectionComponent* end)
		{
			const bool isInlet = end->GetDirection() == EFactoryConnectionDirection::FCD_INPUT;
			if (end->IsConnected() || building.IsA<AQPBuildableConveyorBase>())
			{
				(isInlet ? sources : targets).AddUnique(FindOtherEnd(end));
			}
		});
	const FString from = sources.IsEmpty() ? FString() : TEXT("gets items from ") + FString::Join(sources, TEXT(" and "));
	const FString to = targets.IsEmpty() ? FString() : TEXT("passes items to ") + FString::Join(targets, TEXT(" and "));
	return from + (from.IsEmpty() || to.IsEmpty() ? TEXT("") : TEXT(", ")) + to;
}
