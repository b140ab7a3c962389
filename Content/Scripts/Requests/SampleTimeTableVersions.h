#pragma once

#include "Components/ActorComponent.h"
#include "Railways/QPRailroadTimeTable.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "SampleTimeTableVersions.generated.h"

/** A stop with an ID that stays the same when players change or move the stop. */
USTRUCT()
struct FSampleStop
{
	GENERATED_BODY()

	UPROPERTY()
	FTimeTableStop Stop;
	int32 Id = 0;
};

USTRUCT()
struct FSampleStops
{
	GENERATED_BODY()

	UPROPERTY()
	TArray<FSampleStop> Stops;
	/** World time at which the timetable got other stops. For requests: time at which the server received them. */
	double EndTime = TNumericLimits<double>::Max();
	/** Player who requested these stops. Null for stops that the timetable really had. */
	TWeakObjectPtr<const UObject> Sender;
};

/**
 * Lets several players change one timetable at the same time.
 *
 * Clients request a whole list of stops, but the timetable may have changed since the player saw it. So the server only applies the
 * difference between the list that the player saw and the requested list. This component of the timetable remembers the latest lists, and
 * exists only on the server.
 */
UCLASS()
class USampleTimeTableVersions : public UActorComponent
{
	GENERATED_BODY()
public:
	using FStops = TArray<FTimeTableStop>;
	/** Maximum number of stops and their goods in a timetable, because they are replicated and saved. */
	static constexpr int32 MaxEntries = 2000;
	/** Returns true if the timetable is too long for this class. A single stop too many is allowed, because the timetable reports it. */
	static bool IsTooLong(const FStops& stops);

	static USampleTimeTableVersions& Get(AQPRailroadTimeTable& timeTable);
	/** Applies a player's change from `seen` to `wanted`. */
	void Change(const FStops& seen, const FStops& wanted);
	/** Applies the change of a client that does not tell which list the player saw. Finds the list to which `wanted` fits best. */
	void ChangeUnknown(const FStops& wanted, const UObject* sender);

private:
	using FKnownStops = TArray<FSampleStop>;

	AQPRailroadTimeTable& GetTimeTable() const { return *GetOwner<AQPRailroadTimeTable>(); }
	/** Adds the current stops to Versions if other code has changed them. Forgets removed stations. */
	void Update();
	void AddVersion(const FKnownStops& stops);
	/** Gives each stop the ID of the same stop in `known`, or a new ID. */
	FKnownStops Identify(const FStops& stops, const FKnownStops& known);
	void Apply(const FKnownStops& before, const FKnownStops& after);

	/** The last element contains the current stops. */
	UPROPERTY()
	TArray<FSampleStops> Versions;
	/** The last request of each player whose client does not tell which list the player saw. */
	UPROPERTY()
	TArray<FSampleStops> Requests;
	int32 LastId = 0;
};
