#include "Online/QPConditionalPropertyReplicator.h"

#include "ConditionalProperties.h"
#include "Containers/BitArray.h"
#include "Net/Core/PushModel/PushModel.h"
#include "Net/RepNotify.h"
#include "UObject/ReferenceCollector.h"
#include <atomic>

namespace
{
	/**
	 * For each chosen member of a class, a number that increases with each change of the member. The numbers are only compared for
	 * equality. Few classes have more than 16 chosen members.
	 */
	using FChangeNumbers = TArray<uint32, TInlineAllocator<16>>;

	/** Values that were sent to one connection. Never changed, because the engine returns to an older state if a packet is lost. */
	class FSentState final : public INetDeltaBaseState
	{
	public:
		explicit FSentState(const FQPCondPropsClassData& type)
			: Relevant(false, type.Properties.Num()), Pending(true, type.Properties.Num())
		{
			Sent.SetNumZeroed(type.Properties.Num());
			Deltas.SetNum(type.NumDeltaStates);
		}

		bool IsStateEqual(INetDeltaBaseState* other) override { return Sent == static_cast<FSentState*>(other)->Sent; }

		TBitArray<> Relevant;
		/** Members that have to be sent even if they have not changed. At first, these are all members. */
		TBitArray<> Pending;
		FChangeNumbers Sent;
		TArray<TSharedPtr<INetDeltaBaseState>> Deltas;
		/** Value of mRelevancyVersion for which Relevant was calculated. */
		uint32 RelevancyVersion = 0;
	};
}

/** Stores how often each replicated member of one object has changed, and which members any client needs at the moment. */
class FQPConditionalPropertyReplicatorState
{
public:
	explicit FQPConditionalPropertyReplicatorState(UObject* owner)
		: mStateOwner(owner), mClassData(FQPCondPropsClassData::Get(owner->GetClass()))
	{
		mActiveChangelistNumbers.SetNumZeroed(mClassData.Properties.Num());
	}

	void MarkPropertyDirty(FName property)
	{
		const int32 index = mClassData.PropertyIndexByName.FindChecked(property);
		std::atomic_ref(mActiveChangelistNumbers[index]).fetch_add(1, std::memory_order_release);
		// Replicates the member only if at least one client needs it now. This saves much time.
		if (mWatchedProperties & GetWatchedBit(index))
		{
			MARK_PROPERTY_DIRTY(mStateOwner, mClassData.ReplicatorProperty);
		}
	}

	void InvalidateRelevantPropertiesCache()
	{
		++mRelevancyVersion;
		mWatchedProperties = 0;
		MARK_PROPERTY_DIRTY(mStateOwner, mClassData.ReplicatorProperty);
		mOnInvalidateRelevantPropertiesChange.Broadcast();
	}

	FSimpleMulticastDelegate& OnInvalidateRelevantPropertiesChange() { return mOnInvalidateRelevantPropertiesChange; }

	void EnsureStateOwnerIsTheSame(const UObject* object) const
	{
		checkf(object == mStateOwner,
			TEXT("QPConditionalPropertyReplicator called with invalid state owner object: Current State Owner is '%s', but "
				 "Provided "
				 "one is '%s'"),
			*GetPathNameSafe(mStateOwner), *GetPathNameSafe(object));
	}

	void AddReferencedObjects(FReferenceCollector& collector) { collector.AddReferencedObject(mStateOwner); }

	bool Write(const FNetDeltaSerializeInfo& info);
	bool Read(const FNetDeltaSerializeInfo& info);

private:
	uint32 GetChangeNumber(int32 property) { return std::atomic_ref(mActiveChangelistNumbers[property]).load(); }
	bool IsToSend(const FSentState& state, int32 property)
	{
		return state.Relevant[property] && (state.Pending[property] || GetChangeNumber(property) != state.Sent[property]);
	}
	bool HasNews(const FSentState& state);
	void UpdateRelevance(FSentState& state, UNetConnection* connection);
	static uint64 GetWatchedBit(int32 property) { return 1ull << FMath::Min(property, 63); }

	UObject* mStateOwner;
	const FQPCondPropsClassData& mClassData;
	/** Counts the changes of each member. MarkPropertyDirty() increases the counter. */
	FChangeNumbers mActiveChangelistNumbers;
	std::atomic<uint32> mRelevancyVersion = 0;
	/** One bit for each member, set if at least one connection needs the member. */
	std::atomic<uint64> mWatchedProperties = 0;
	FSimpleMulticastDelegate mOnInvalidateRelevantPropertiesChange;
};

bool FQPConditionalPropertyReplicatorState::HasNews(const FSentState& state)
{
	for (int32 property = 0; property < mClassData.Properties.Num(); ++property)
	{
		if (IsToSend(state, property))
		{
			return true;
		}
	}
	return false;
}

void FQPConditionalPropertyReplicatorState::UpdateRelevance(FSentState& state, UNetConnection* connection)
{
	const IQPConditionalReplicationInterface* const owner = Cast<IQPConditionalReplicationInterface>(mStateOwner);
	state.RelevancyVersion = mRelevancyVersion;
	for (int32 property = 0; property < mClassData.Properties.Num(); ++property)
	{
		state.Relevant[property] =
			owner->IsPropertyRelevantForConnection(connection, mClassData.Properties[property].GetProperty());
		mWatchedProperties |= state.Relevant[property] ? GetWatchedBit(property) : 0;
	}
}

// Format of an update: number of updated members, then the index and the value of each one

bool FQPConditionalPropertyReplicatorState::Write(const FNetDeltaSerializeInfo& info)
{
	const FSentState* const old = static_cast<const FSentState*>(info.OldState);
	const bool isRelevanceKnown = old && old->RelevancyVersion == mRelevancyVersion;
	if (isRelevanceKnown && !HasNews(*old))
	{
		return false;
	}
	const TSharedPtr<FSentState> state = old ? MakeShared<FSentState>(*old) : MakeShared<FSentState>(mClassData);
	if (!isRelevanceKnown)
	{
		UpdateRelevance(*state, info.Connection);
	}

	FNetBitWriter values(info.Map);
	FNetDeltaSerializeInfo valuesInfo = info;
	valuesInfo.Writer = &values;
	uint16 count = 0;
	for (int32 property = 0; property < mClassData.Properties.Num(); ++property)
	{
		if (!IsToSend(*state, property))
		{
			continue;
		}
		if (old)
		{
			state->Pending[property] = false;
		}
		state->Sent[property] = GetChangeNumber(property);

		const FConditionalProperty& member = mClassData.Properties[property];
		const int64 start = values.GetNumBits();
		uint16 number = uint16(property);
		values << number;
		if (member.Write(valuesInfo, member.GetValue(mStateOwner), state->Deltas))
		{
			++count;
		}
		else
		{
			values.Truncate(start);
		}
	}
	*info.Writer << count;
	values.AppendTo(*info.Writer);
	*info.NewState = state;
	return true;
}

bool FQPConditionalPropertyReplicatorState::Read(const FNetDeltaSerializeInfo& info)
{
	FBitReader& in = *info.Reader;
	uint16 count = 0;
	in << count;
	for (; count > 0 && !in.IsError(); --count)
	{
		uint16 number = 0;
		in << number;
		if (in.IsError() || !mClassData.Properties.IsValidIndex(number))
		{
			in.SetError();
			return false;
		}
		const FConditionalProperty& member = mClassData.Properties[number];
		void* const value = member.GetValue(mStateOwner);
		UFunction* const notify = member.GetNotify();
		FStructOnScope arguments = notify ? MakeNotifyArguments(notify, member.GetProperty(), value) : FStructOnScope();
		member.Read(info, value);
		if (notify && !in.IsError())
		{
			mStateOwner->ProcessEvent(notify, arguments.GetStructMemory());
		}
	}
	return !in.IsError();
}

static bool IsTemplate(const UObject* object)
{
	return object->HasAnyFlags(RF_ClassDefaultObject | RF_ArchetypeObject);
}

void FQPConditionalPropertyReplicator::MarkPropertyDirty(FName property) const
{
	if (mState)
	{
		mState->MarkPropertyDirty(property);
	}
}

void FQPConditionalPropertyReplicator::InvalidateRelevantPropertiesCache() const
{
	if (mState)
	{
		mState->InvalidateRelevantPropertiesCache();
	}
}

FSimpleMulticastDelegate& FQPConditionalPropertyReplicator::GetOrComputeOnInvalidateRelevantPropertiesCache(UObject* owner)
{
	checkf(!IsTemplate(owner),
		TEXT(
			"GetOrComputeOnInvalidateRelevantPropertiesCache called on the CDO/Archetype Object '%s'. This is incorrect and will "
			"result in the initialization order issues."),
		*owner->GetPathName());
	return GetState(owner).OnInvalidateRelevantPropertiesChange();
}

bool FQPConditionalPropertyReplicator::NetDeltaSerialize(FNetDeltaSerializeInfo& info)
{
	if (IsTemplate(info.Object) || (!info.Writer && !info.Reader))
	{
		return false;
	}
	FQPConditionalPropertyReplicatorState& state = GetState(info.Object);
	return info.Writer ? state.Write(info) : state.Read(info);
}

void FQPConditionalPropertyReplicator::AddStructReferencedObjects(FReferenceCollector& collector) const
{
	if (mState)
	{
		collector.AddReferencesBehind(mState.Get(), mState.Get(),
			[](void* state, FReferenceCollector& later)
			{ static_cast<FQPConditionalPropertyReplicatorState*>(state)->AddReferencedObjects(later); });
	}
}

FQPConditionalPropertyReplicatorState& FQPConditionalPropertyReplicator::GetState(UObject* owner)
{
	if (!mState)
	{
		mState = MakeShared<FQPConditionalPropertyReplicatorState>(owner);
	}
	mState->EnsureStateOwnerIsTheSame(owner);
	return *mState;
}

FQPConditionalPropertyReplicator& IQPConditionalReplicationInterface::GetConditionalPropertyReplicator() const
{
	UObject* const object = _getUObject();
	const FQPCondPropsClassData& type = FQPCondPropsClassData::Get(object->GetClass());
	return *type.ReplicatorProperty->ContainerPtrToValuePtr<FQPConditionalPropertyReplicator>(object);
}

FSimpleMulticastDelegate& IQPConditionalReplicationInterface::OnInvalidateRelevantPropertiesCache() const
{
	return GetConditionalPropertyReplicator().GetOrComputeOnInvalidateRelevantPropertiesCache(_getUObject());
}
