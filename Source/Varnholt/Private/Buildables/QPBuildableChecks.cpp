#include "Buildables/QPBuildable.h"
#include "Components/BoxComponent.h"
#include "Conveyors/QPFactoryConnectionComponent.h"

// Checks for mistakes in the defaults of building classes

bool AQPBuildable::VerifyDefaults(FString& out_message) const
{
	bool hasLegacyClearance = false;
	ForEachComponent<UBoxComponent>(false, [&hasLegacyClearance](const UBoxComponent* box)
		{ hasLegacyClearance |= box->GetName().Equals(TEXT("Clearance"), ESearchCase::IgnoreCase); });
	if (hasLegacyClearance)
	{
		out_message = TEXT("Legacy clearance component found! Replace with ClearanceData!");
		return false;
	}
	FString message;
	if (!CheckFactoryConnectionComponents(message))
	{
		out_message = FString::Printf(TEXT("Checking of factory connection components failed: %s"), *message);
		return false;
	}
	return true;
}

/** Returns true for names like "ConveyorInput0" or "Input0". Saves and the order of connections depend on these names. */
static bool HasProperName(const UQPFactoryConnectionComponent* connection, const TCHAR* connector, const TCHAR* direction)
{
	FString name = connection->GetName();
	name.RemoveFromStart(connector);
	return name.RemoveFromStart(direction) && name.IsNumeric();
}

bool AQPBuildable::CheckFactoryConnectionComponents(FString& out_message) const
{
	static constexpr const TCHAR* Connectors[] = {TEXT("Conveyor"), TEXT("Pipe")};
	static constexpr const TCHAR* Directions[] = {TEXT("Input"), TEXT("Output"), TEXT("Any"), TEXT("SnapOnly")};
	bool isValid = true;
	ForEachComponent<UQPFactoryConnectionComponent>(false,
		[&](const UQPFactoryConnectionComponent* connection)
		{
			const TCHAR* const connector = Connectors[int32(connection->GetConnector())];
			const TCHAR* const direction = Directions[int32(connection->GetDirection())];
			if (isValid && !HasProperName(connection, connector, direction))
			{
				out_message = FString::Printf(
					TEXT("Error: '%s' is not a valid name for this factory connection, the proper name is '(%s)%s{id}'"),
					*connection->GetName(), connector, direction);
				isValid = false;
			}
		});
	return isValid;
}
