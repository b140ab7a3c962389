#include "Saving/QPMigratedActorsList.h"

bool UQPMigratedActorsList::AddMigratedActor(
	TSubclassOf<UQPMigratedActorsList> inClass, const FString& fromLevel, const FString& toLevel, const FString& actorName)
{
	if (!inClass || fromLevel.IsEmpty() || toLevel.IsEmpty() || actorName.IsEmpty())
	{
		return false;
	}
	TArray<FMigratedActorFromTo>& list = inClass.GetDefaultObject()->mMigratedActorData;
	if (list.ContainsByPredicate([&actorName](const FMigratedActorFromTo& actor) { return actor.ActorName == actorName; }))
	{
		return false;
	}
	list.Add({fromLevel, toLevel, actorName});
	return true;
}
