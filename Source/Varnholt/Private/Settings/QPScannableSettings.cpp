#include "Settings/QPScannableSettings.h"

#include "Creatures/QPCreature.h"
#include "Items/QPItemDescriptor.h"

TArray<TSubclassOf<UQPItemDescriptor>> UQPScannableSettings::GetStartingScannableObjects(const UObject* scanner)
{
	TArray<TSubclassOf<UQPItemDescriptor>> kinds;
	const auto isScanner = [scanner](const TSoftClassPtr<AActor>& type)
	{
		const UClass* const loaded = type.LoadSynchronous();
		return loaded && scanner && scanner->IsA(loaded);
	};
	for (const auto& [kind, scanners] : Get()->mStartingScannableObjects)
	{
		UClass* const loaded = scanners.ActorsAllowedToScan.ContainsByPredicate(isScanner) ? kind.LoadSynchronous() : nullptr;
		if (loaded)
		{
			kinds.AddUnique(loaded);
		}
	}
	return kinds;
}

bool UQPScannableSettings::IsAdditionalHostileCreature(const UClass* creatureClass)
{
	return Get()->mAdditionalHostileCreatureClasses.ContainsByPredicate(
		[creatureClass](const TSoftClassPtr<AQPCreature>& type)
		{
			const UClass* const loaded = type.LoadSynchronous();
			return loaded && creatureClass && creatureClass->IsChildOf(loaded);
		});
}
