#pragma once

#include "Engine/NetSerialization.h"
#include "Templates/SubclassOf.h"
#include "UObject/Interface.h"
#include "UObject/ScriptInterface.h"
#include "UObject/SoftObjectPtr.h"
#include "SentTypes.generated.h"

// Objects that tests replicate. The client's copy records what happens to it in its Events

class USentValues;

UENUM()
enum class ESentColor : uint8
{
	Red,
	Green,
	Blue
};

UINTERFACE()
class USentMark : public UInterface
{
	GENERATED_BODY()
};
class ISentMark
{
	GENERATED_BODY()
};

USTRUCT()
struct FSentPart
{
	GENERATED_BODY()

	UPROPERTY()
	uint8 Small = 0;
	UPROPERTY()
	double Large = 0;
	UPROPERTY()
	TObjectPtr<UObject> Target;
	UPROPERTY()
	TArray<TObjectPtr<UObject>> Targets;
	UPROPERTY(NotReplicated)
	int32 Local = 7;
	int32 Plain = 8;
};

/** Serializes itself, and counts how often. */
USTRUCT()
struct FSentForm
{
	GENERATED_BODY()

	UPROPERTY()
	int32 Value = 0;
	int32 NumWritten = 0;

	bool NetSerialize(FArchive& archive, UPackageMap* map, bool& outSuccess);
};
template <>
struct TStructOpsTypeTraits<FSentForm> : TStructOpsTypeTraitsBase2<FSentForm>
{
	enum
	{
		WithNetSerializer = true
	};
};

/** A growing count with its own delta serializer, which is called in each pass. */
USTRUCT()
struct FSentCount
{
	GENERATED_BODY()

	uint32 Value = 0;
	/** If true, the state of the connection is changed instead of replaced. */
	bool bInPlace = false;

	bool NetDeltaSerialize(FNetDeltaSerializeInfo& info);
};
template <>
struct TStructOpsTypeTraits<FSentCount> : TStructOpsTypeTraitsBase2<FSentCount>
{
	enum
	{
		WithNetDeltaSerializer = true
	};
};

USTRUCT()
struct FSentItem : public FFastArraySerializerItem
{
	GENERATED_BODY()

	UPROPERTY()
	int32 Value = 0;
};

USTRUCT()
struct FSentItems : public FFastArraySerializer
{
	GENERATED_BODY()

	UPROPERTY()
	TArray<FSentItem> Items;
	USentValues* Owner = nullptr;

	void Add(int32 value);
	TArray<int32> GetValues() const;

	bool NetDeltaSerialize(FNetDeltaSerializeInfo& info);
	void PostReplicatedAdd(const TArrayView<int32>& addedIndices, int32 finalSize);
	void PostReplicatedChange(const TArrayView<int32>& changedIndices, int32 finalSize);
};
template <>
struct TStructOpsTypeTraits<FSentItems> : TStructOpsTypeTraitsBase2<FSentItems>
{
	enum
	{
		WithNetDeltaSerializer = true
	};
};

/** Has no path that clients could find, only a network id. */
UCLASS()
class USentObject : public UObject, public ISentMark
{
	GENERATED_BODY()

public:
	bool IsSupportedForNetworking() const override { return true; }
	void Note(const FString& event) { Events.Add(event); }

	TArray<FString> Events;
};

/** Has replicated members of every possible type. */
UCLASS()
class USentValues : public USentObject
{
	GENERATED_BODY()

public:
	USentValues();
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UPROPERTY(ReplicatedUsing = OnRep_Flag)
	uint8 bFirst : 1 = false;
	UPROPERTY(ReplicatedUsing = OnRep_Flag)
	uint8 bSecond : 1 = true;
	uint8 bUnsent : 1 = true;
	UPROPERTY(Replicated)
	bool bWhole = false;
	UPROPERTY(Replicated)
	ESentColor Color = ESentColor::Red;
	UPROPERTY(Replicated)
	TEnumAsByte<ELifetimeCondition> Condition = COND_None;
	UPROPERTY(Replicated)
	int64 Number = 5;
	UPROPERTY(Replicated)
	double Exact = 0;
	UPROPERTY(Replicated)
	FString Text;
	UPROPERTY(Replicated)
	FName Name;
	UPROPERTY(Replicated)
	FText Label;
	UPROPERTY(Replicated)
	FTransform Place;
	UPROPERTY(Replicated)
	FBox Box = FBox(ForceInit);
	UPROPERTY(Replicated)
	FColor Paint = FColor(0, 0, 0);
	UPROPERTY(Replicated)
	FVector_NetQuantize Rounded;
	UPROPERTY(Replicated)
	FSentPart Part;
	UPROPERTY(ReplicatedUsing = OnRep_Objects)
	TObjectPtr<USentObject> Objects[2];
	UPROPERTY(Replicated)
	TSubclassOf<UObject> Class;
	UPROPERTY(Replicated)
	TWeakObjectPtr<UObject> Weak;
	UPROPERTY(Replicated)
	TSoftObjectPtr<UObject> Soft;
	UPROPERTY(Replicated)
	TScriptInterface<ISentMark> Interface;
	UPROPERTY(ReplicatedUsing = OnRep_Numbers)
	TArray<int32> Numbers;
	UPROPERTY(Replicated)
	TArray<FString> Texts;
	UPROPERTY(ReplicatedUsing = OnRep_Parts)
	TArray<FSentPart> Parts;

	UFUNCTION()
	void OnRep_Flag(bool previous);
	UFUNCTION()
	void OnRep_Objects(USentObject* previous);
	UFUNCTION()
	void OnRep_Numbers(const TArray<int32>& previous);
	UFUNCTION()
	void OnRep_Parts();
};

/** Has members with replication conditions, dirty marks and their own serializers. */
UCLASS()
class USentRules : public USentObject
{
	GENERATED_BODY()

public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UPROPERTY(ReplicatedUsing = OnRep_Always)
	int32 Always = 0;
	UPROPERTY(Replicated)
	int32 Initial = 0;
	UPROPERTY(Replicated)
	int32 ForOwner = 0;
	UPROPERTY(Replicated)
	int32 ForOthers = 0;
	UPROPERTY(Replicated)
	int32 ForSimulated = 0;
	UPROPERTY(Replicated)
	int32 Marked = 0;
	UPROPERTY(Replicated)
	int32 AlsoMarked = 0;
	UPROPERTY(Replicated)
	int32 Disabled = 0;
	UPROPERTY(ReplicatedUsing = OnRep_Form)
	FSentForm Form;

	UFUNCTION()
	void OnRep_Always();
	UFUNCTION()
	void OnRep_Form();
};

/** Has structs with delta serializers, which are called for each connection. */
UCLASS()
class USentDeltas : public USentValues
{
	GENERATED_BODY()

public:
	USentDeltas();
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UPROPERTY(Replicated)
	FSentCount Count;
	UPROPERTY(ReplicatedUsing = OnRep_Items)
	FSentItems Items;

	/** State that was last sent to the connection. */
	TSharedPtr<INetDeltaBaseState> CountState;

	UFUNCTION()
	void OnRep_Items();
};
