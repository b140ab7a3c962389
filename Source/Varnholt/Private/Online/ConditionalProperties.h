#pragma once

#include "Online/QPConditionalReplicationInterface.h"
#include "UObject/CoreNet.h"
#include "UObject/Property.h"

/**
 * How one chosen member, or the elements of a chosen array, become bits.
 *
 * Plain data go as they lie in memory, arrays as their count and elements, and the rest as replication would send it. A struct with
 * a delta serialiser, or a class with a function for the member, remembers per connection what it has sent.
 */
class FConditionalProperty
{
public:
	FConditionalProperty(const FQPCondReplicatedProperty& description, int32& numDeltaStates);

	FName GetName() const { return Property->GetFName(); }
	const FProperty* GetProperty() const { return Property; }
	UFunction* GetNotify() const { return Notify; }
	void* GetValue(UObject* owner) const { return Property->ContainerPtrToValuePtr<void>(owner); }

	/** False when there is nothing to send after all. The states are those of the connection. */
	bool Write(const FNetDeltaSerializeInfo& parent, void* value, TArray<TSharedPtr<INetDeltaBaseState>>& deltaStates) const;
	void Read(const FNetDeltaSerializeInfo& parent, void* value) const;

private:
	enum class EForm : uint8
	{
		Plain,
		Value,
		Delta,
		Array
	};

	explicit FConditionalProperty(const FProperty* element);
	static EForm ChooseForm(const FProperty* property);
	bool SerializeDelta(
		const FNetDeltaSerializeInfo& parent, void* value, INetDeltaBaseState* old, TSharedPtr<INetDeltaBaseState>* state) const;
	void ReadArray(const FNetDeltaSerializeInfo& parent, void* value) const;

	const FProperty* Property;
	UFunction* Notify = nullptr;
	FQPCondReplicatedProperty::FDeltaSerializeFunction DeltaFunction = nullptr;
	TUniquePtr<FConditionalProperty> Element;
	int32 DeltaState = INDEX_NONE;
	EForm Form;
};

/** The chosen members of a class. Made once, and never changed. */
struct FQPCondPropsClassData
{
	/** Fatal if the class does not meet what FQPConditionalPropertyReplicator asks of it. */
	explicit FQPCondPropsClassData(UClass* type);

	/** Any thread. */
	static const FQPCondPropsClassData& Get(UClass* type);

	/** The place of a member is its number on the wire. */
	TArray<FConditionalProperty> Properties;
	TMap<FName, int32> PropertyIndexByName;
	const FStructProperty* ReplicatorProperty;
	int32 NumDeltaStates = 0;
};
