#include "SentTypes.h"

#include "Net/Replication.h"

bool FSentForm::NetSerialize(FArchive& archive, UPackageMap* map, bool& outSuccess)
{
	archive << Value;
	NumWritten += archive.IsSaving();
	outSuccess = true;
	return true;
}

namespace
{
	struct FCountState final : INetDeltaBaseState
	{
		explicit FCountState(uint32 value) : Value(value) {}
		bool IsStateEqual(INetDeltaBaseState* other) override { return static_cast<FCountState*>(other)->Value == Value; }

		uint32 Value;
	};
}

bool FSentCount::NetDeltaSerialize(FNetDeltaSerializeInfo& info)
{
	uint32 more = 0;
	if (info.Reader)
	{
		*info.Reader << more;
		Value += more;
		return true;
	}
	FCountState* const old = static_cast<FCountState*>(info.OldState);
	more = Value - (old ? old->Value : 0);
	if (!info.Writer || more == 0)
	{
		return false;
	}
	*info.Writer << more;
	if (old && bInPlace)
	{
		old->Value = Value;
		*info.NewState = static_cast<USentDeltas*>(info.Object)->CountState;
		return true;
	}
	*info.NewState = static_cast<USentDeltas*>(info.Object)->CountState = MakeShared<FCountState>(Value);
	return true;
}

void FSentItems::Add(int32 value)
{
	Items.AddDefaulted_GetRef().Value = value;
	MarkArrayDirty();
}

TArray<int32> FSentItems::GetValues() const
{
	TArray<int32> values;
	for (const FSentItem& item : Items)
	{
		values.Add(item.Value);
	}
	values.Sort();
	return values;
}

bool FSentItems::NetDeltaSerialize(FNetDeltaSerializeInfo& info)
{
	return FastArrayDeltaSerialize<FSentItem, FSentItems>(Items, info, *this);
}

void FSentItems::PostReplicatedAdd(const TArrayView<int32>& addedIndices, int32 finalSize)
{
	Owner->Note(FString::Printf(TEXT("%d added to %d, number %lld"), addedIndices.Num(), finalSize, Owner->Number));
}

void FSentItems::PostReplicatedChange(const TArrayView<int32>& changedIndices, int32 finalSize)
{
	Owner->Note(FString::Printf(TEXT("%d changed of %d"), changedIndices.Num(), finalSize));
}

USentValues::USentValues()
{
	Texts = {TEXT("every"), TEXT("copy"), TEXT("has these")};
}

void USentValues::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(USentValues, bFirst);
	DOREPLIFETIME(USentValues, bSecond);
	DOREPLIFETIME(USentValues, bWhole);
	DOREPLIFETIME(USentValues, Color);
	DOREPLIFETIME(USentValues, Condition);
	DOREPLIFETIME(USentValues, Number);
	DOREPLIFETIME(USentValues, Exact);
	DOREPLIFETIME(USentValues, Text);
	DOREPLIFETIME(USentValues, Name);
	DOREPLIFETIME(USentValues, Label);
	DOREPLIFETIME(USentValues, Place);
	DOREPLIFETIME(USentValues, Box);
	DOREPLIFETIME(USentValues, Paint);
	DOREPLIFETIME(USentValues, Rounded);
	DOREPLIFETIME(USentValues, Part);
	DOREPLIFETIME(USentValues, Objects);
	DOREPLIFETIME(USentValues, Class);
	DOREPLIFETIME(USentValues, Weak);
	DOREPLIFETIME(USentValues, Soft);
	DOREPLIFETIME(USentValues, Interface);
	DOREPLIFETIME(USentValues, Numbers);
	DOREPLIFETIME(USentValues, Texts);
	DOREPLIFETIME(USentValues, Parts);
}

void USentValues::OnRep_Flag(bool previous)
{
	Note(FString::Printf(TEXT("flag from %d, number %lld"), previous, Number));
}

void USentValues::OnRep_Objects(USentObject* previous)
{
	Note(FString::Printf(TEXT("object from %s"), *GetNameSafe(previous)));
}

void USentValues::OnRep_Numbers(const TArray<int32>& previous)
{
	Note(FString::Printf(TEXT("numbers from %d to %d"), previous.Num(), Numbers.Num()));
}

void USentValues::OnRep_Parts()
{
	Note(TEXT("parts"));
}

void USentRules::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(USentRules, Always);
	DOREPLIFETIME_CONDITION_NOTIFY(USentRules, Always, COND_None, REPNOTIFY_Always);
	DOREPLIFETIME_CONDITION(USentRules, Initial, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(USentRules, ForOwner, COND_OwnerOnly);
	DOREPLIFETIME_CONDITION(USentRules, ForOthers, COND_SkipOwner);
	DOREPLIFETIME_CONDITION(USentRules, ForSimulated, COND_SimulatedOnly);
	DOREPLIFETIME_WITH_PARAMS(USentRules, Marked, (FDoRepLifetimeParams{.bIsPushBased = true}));
	DOREPLIFETIME_WITH_PARAMS(USentRules, AlsoMarked, (FDoRepLifetimeParams{.bIsPushBased = true}));
	DOREPLIFETIME(USentRules, Disabled);
	DISABLE_REPLICATED_PROPERTY(USentRules, Disabled);
	DOREPLIFETIME(USentRules, Form);
}

void USentRules::OnRep_Always()
{
	Note(TEXT("always"));
}

void USentRules::OnRep_Form()
{
	Note(TEXT("form"));
}

USentDeltas::USentDeltas()
{
	Items.Owner = this;
}

void USentDeltas::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(USentDeltas, Count);
	DOREPLIFETIME(USentDeltas, Items);
}

void USentDeltas::OnRep_Items()
{
	Note(TEXT("items"));
}
