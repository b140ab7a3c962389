#include "Map/QPActorRepresentationReplicator.h"

#include "Engine/PackageMapClient.h"
#include "GameFramework/Actor.h"
#include "HAL/IConsoleManager.h"
#include "Map/QPActorRepresentation.h"
#include "Map/QPActorRepresentationManager.h"

static TAutoConsoleVariable<int32> MaxUpdates(TEXT("net.RepresentationManager.MaxUpdatesPerUpdate"), 32,
	TEXT("Maximum amount of representation updates that we should attempt to replicate each network tick (per connection). "
		 "Values above 100 are not recommended."));
static TAutoConsoleVariable<int32> MaxRemovals(TEXT("net.RepresentationManager.MaxRemovalsPerUpdate"), 64,
	TEXT("Maximum amount of representation removals that we should attempt to replicate each network tick (per connection)"));
static TAutoConsoleVariable<int32> MaxPositionUpdates(TEXT("net.RepresentationManager.MaxPositionUpdatesPerUpdate"), 64,
	TEXT("Maximum amount of representation location/rotation that we should attempt to replicate each network tick (per "
		 "connection)"));

// An update is a list of changes. Each change begins with a bit of value 1, followed by the index of the representation, the kind of change
// and its data. A bit of value 0 ends the list.

namespace
{
	enum class ENews : uint32
	{
		/** Followed by the name, class, ID and actor of the new representation, and then by the same data as for Updated. */
		Added,
		/** Followed by the data of UQPActorRepresentation::SerializeLooks. */
		Updated,
		/** Followed by the data of UQPActorRepresentation::SerializePlace. */
		Moved,
		Removed,
		Count
	};

	/** Limit for received indices. Otherwise, invalid data could make Representations too long. */
	constexpr uint32 MaxPlaces = 1 << 16;

	/** The actor representations (map markers) that one client has received, with their versions. */
	class FSentRepresentations final : public INetDeltaBaseState, public TSharedFromThis<FSentRepresentations>
	{
	public:
		struct FSent : FQPRepresentationChanges
		{
			/** Values that SerializeLooks() last sent on this connection. Only changes to them are sent. */
			TSharedPtr<INetDeltaBaseState> Details;
		};

		bool IsStateEqual(INetDeltaBaseState* other) override { return other == this; }

		TArray<FSent> Places;
		/** Index of the representation with which the next update starts. */
		int32 First = 0;
	};
}

void FQPActorRepresentationReplicator::Add(UQPActorRepresentation& representation)
{
	const int32 free = Representations.IndexOfByKey(nullptr);
	Representations[free == INDEX_NONE ? Representations.Add(nullptr) : free] = &representation;
	representation.mChanges.Added = representation.mChanges.Updated = representation.mChanges.Moved = ++LastChange;
}

bool FQPActorRepresentationReplicator::Remove(UQPActorRepresentation& representation)
{
	const int32 place = Representations.IndexOfByKey(&representation);
	if (place != INDEX_NONE)
	{
		Representations[place] = nullptr;
	}
	return place != INDEX_NONE;
}

void FQPActorRepresentationReplicator::MarkUpdated(UQPActorRepresentation& representation)
{
	representation.mChanges.Updated = representation.mChanges.Moved = ++LastChange;
}

void FQPActorRepresentationReplicator::MarkMoved(UQPActorRepresentation& representation)
{
	representation.mChanges.Moved = ++LastChange;
}

bool FQPActorRepresentationReplicator::NetDeltaSerialize(FNetDeltaSerializeInfo& info)
{
	if (info.Writer)
	{
		return NetDeltaSerialize_Write(info);
	}
	if (info.Reader)
	{
		NetDeltaSerialize_Read(info);
	}
	return info.Reader != nullptr;
}

bool FQPActorRepresentationReplicator::NetDeltaSerialize_Write(FNetDeltaSerializeInfo& info)
{
	// Changes the old state itself. The network layer therefore makes sure that this update arrives.
	const auto sent =
		info.OldState ? static_cast<FSentRepresentations*>(info.OldState)->AsShared() : MakeShared<FSentRepresentations>();
	*info.NewState = sent;
	sent->Places.SetNum(FMath::Max(sent->Places.Num(), Representations.Num()));

	FBitWriter& out = *info.Writer;
	const UPackageMapClient* const map = CastChecked<UPackageMapClient>(info.Map);
	int32 updatesLeft = MaxUpdates.GetValueOnGameThread();
	int32 removalsLeft = MaxRemovals.GetValueOnGameThread();
	int32 movesLeft = MaxPositionUpdates.GetValueOnGameThread();
	bool isEmpty = true;
	int32 firstToWait = INDEX_NONE;
	const auto begin = [&](int32 place, ENews news, int32& left)
	{
		if (left <= 0)
		{
			firstToWait = firstToWait == INDEX_NONE ? place : firstToWait;
			return false;
		}
		--left;
		isEmpty = false;
		uint32 number = uint32(place), kind = uint32(news);
		out.WriteBit(1);
		out.SerializeIntPacked(number);
		out.SerializeInt(kind, uint32(ENews::Count));
		return true;
	};
	for (int32 step = 0; step < sent->Places.Num(); ++step)
	{
		const int32 place = (sent->First + step) % sent->Places.Num();
		FSentRepresentations::FSent& known = sent->Places[place];
		UQPActorRepresentation* const mark = Representations.IsValidIndex(place) ? Representations[place] : nullptr;
		const FQPRepresentationChanges now = mark ? mark->mChanges : FQPRepresentationChanges();
		if (known.Added != 0 && known.Added != now.Added)
		{
			if (!begin(place, ENews::Removed, removalsLeft))
			{
				continue;
			}
			known = {};
		}
		const bool isNew = known.Added == 0;
		if (known.Updated != now.Updated)
		{
			if (!begin(place, isNew ? ENews::Added : ENews::Updated, updatesLeft))
			{
				continue;
			}
			if (isNew)
			{
				FName name = mark->GetFName();
				UObject* type = mark->GetClass();
				FGuid id = mark->GetRepresentationID();
				FNetworkGUID actor = map->GetNetGUIDFromObject(mark->GetRealActor());
				out << name << type << id << actor;
			}
			static_cast<FQPRepresentationChanges&>(known) = now;
			TSharedPtr<INetDeltaBaseState> details = known.Details;
			FNetDeltaSerializeInfo markInfo = info;
			markInfo.OldState = known.Details.Get();
			markInfo.NewState = &details;
			mark->SerializeLooks(out, markInfo);
			known.Details = MoveTemp(details);
		}
		else if (known.Moved != now.Moved && begin(place, ENews::Moved, movesLeft))
		{
			known.Moved = now.Moved;
			mark->SerializePlace(out);
		}
	}
	sent->First = firstToWait == INDEX_NONE ? 0 : firstToWait;
	out.WriteBit(0);
	return !isEmpty || !info.OldState;
}

static UQPActorRepresentation* ReadNewRepresentation(FNetDeltaSerializeInfo& info)
{
	FName name;
	UObject* type = nullptr;
	FGuid id;
	FNetworkGUID actor;
	*info.Reader << name << type << id << actor;
	UClass* const markClass = Cast<UClass>(type);
	if (info.Reader->IsError() || !markClass || !markClass->IsChildOf<UQPActorRepresentation>() ||
		markClass->HasAnyClassFlags(CLASS_Abstract))
	{
		return nullptr;
	}
	UQPActorRepresentation* const mark = NewObject<UQPActorRepresentation>(info.Object, markClass, name);
	mark->SetupFromServer(id, CastChecked<UPackageMapClient>(info.Map), actor);
	return mark;
}

void FQPActorRepresentationReplicator::NetDeltaSerialize_Read(FNetDeltaSerializeInfo& info)
{
	const AQPActorRepresentationManager* const manager = CastChecked<AQPActorRepresentationManager>(info.Object);
	FBitReader& in = *info.Reader;
	while (in.ReadBit())
	{
		uint32 number = 0, kind = 0;
		in.SerializeIntPacked(number);
		in.SerializeInt(kind, uint32(ENews::Count));
		const int32 place = int32(FMath::Min(number, MaxPlaces));
		const ENews news = ENews(kind);
		Representations.SetNum(FMath::Max(Representations.Num(), place + 1));
		if (news == ENews::Added)
		{
			Representations[place] = ReadNewRepresentation(info);
		}
		UQPActorRepresentation* const mark = Representations[place];
		if (!mark || in.IsError())
		{
			in.SetError();
			return;
		}
		if (news == ENews::Removed)
		{
			Representations[place] = nullptr;
			manager->mOnActorRepresentationRemoved.Broadcast(mark);
			// Marks the object as garbage, so that a new representation can get the same object name.
			mark->MarkAsGarbage();
			continue;
		}
		news == ENews::Moved ? mark->SerializePlace(in) : mark->SerializeLooks(in, info);
		if (!in.IsError())
		{
			(news == ENews::Added ? manager->mOnActorRepresentationAdded : manager->mOnActorRepresentationUpdated)
				.Broadcast(mark);
		}
	}
}
