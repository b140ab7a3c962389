#pragma once

#include "Online/QPConditionalReplicationInterface.h"
#include "UObject/CoreNet.h"
#include "UObject/Property.h"

/**
 * Replicates one chosen member of an object, or the elements of a chosen array.
 *
 * Plain data is sent as raw memory, an array as its length and elements, and everything else as in normal replication. Structs with a delta
 * serializer, and members with a serializer function from their class, store per connection what was sent.
 */
class FConditionalProperty
{
public:
	FConditionalProperty(const FQPCondReplicatedProperty& description, int32& numDeltaStates);

	FName GetName() const { return Property->GetFName(); }
	const FProperty* GetProperty() const { return Property; }
	UFunction* GetNotify() const { return Notify; }
	void* GetValue(UObject* owner) const { return Property->ContainerPtrToValuePtr<void>(owner); }

	/** Returns false if there is nothing to send. deltaStates contains what the connection has already received, and is updated. */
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

/** Members of a class that FQPConditionalPropertyReplicator replicates. Created once for each class, and never changed. */
struct FQPCondPropsClassData
{
	/** Logs a fatal error if the class does not meet the requirements of FQPConditionalPropertyReplicator. */
	explicit FQPCondPropsClassData(UClass* type);

	/** Can be called on any thread. */
	static const FQPCondPropsClassData& Get(UClass* type);

	/** Replicated members. Network messages refer to them by index. */
	TArray<FConditionalProperty> Properties;
	TMap<FName, int32> PropertyIndexByName;
	const FStructProperty* ReplicatorProperty;
	int32 NumDeltaStates = 0;
};
