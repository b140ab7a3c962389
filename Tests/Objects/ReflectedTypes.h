#pragma once

#include "Containers/EnumAsByte.h"
#include "Containers/Map.h"
#include "Containers/Set.h"
#include "Internationalization/Text.h"
#include "Templates/SubclassOf.h"
#include "UObject/Interface.h"
#include "UObject/ObjectGlobals.h"
#include "UObject/ScriptDelegates.h"
#include "UObject/ScriptInterface.h"
#include "UObject/SoftObjectPtr.h"
#include "ReflectedTypes.generated.h"

// One member, function or type of each kind that the tests need

class AUnused;
class UReflectedObject;

UENUM()
enum class ETestOre : uint8
{
	Iron = 2,
	Copper,
	Coal UMETA(DisplayName = "Black Coal") = 9,
};

UENUM()
enum ETestPurity
{
	TP_Poor,
	TP_Rich,
	TP_MAX
};

DECLARE_DYNAMIC_DELEGATE_RetVal_OneParam(int32, FTestCount, int32, Value);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FTestChanged, uint8, Small, const FString&, Text);

/** Copied as a whole, so that `Hidden` is copied although it is not reflected. */
USTRUCT()
struct FTestStack
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	int32 Count = 1;
	UPROPERTY()
	FString Label;
	UPROPERTY()
	float Sizes[2] = {0.5f, 2};

	TArray<int32> Hidden;
};

USTRUCT()
struct FTestTallStack : public FTestStack
{
	GENERATED_BODY()

	UPROPERTY()
	TObjectPtr<UObject> Owner;
};

/** Has its own comparison and serializer. */
USTRUCT()
struct FTestKey
{
	GENERATED_BODY()

	UPROPERTY()
	int32 Id = 0;
	int32 Ignored = 0;

	bool operator==(const FTestKey& other) const { return Id == other.Id; }
	friend uint32 GetTypeHash(const FTestKey& key) { return uint32(key.Id); }
	bool Serialize(FArchive& ar);
};
template <>
struct TStructOpsTypeTraits<FTestKey> : TStructOpsTypeTraitsBase2<FTestKey>
{
	enum
	{
		WithSerializer = true,
		WithIdenticalViaEquality = true
	};
};

UINTERFACE()
class UTestUsable : public UInterface
{
	GENERATED_BODY()
};

class ITestUsable
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintNativeEvent)
	int32 Use(int32 strength, FString& outAnswer) const;
};

UINTERFACE()
class UTestLockable : public UTestUsable
{
	GENERATED_BODY()
};

class ITestLockable : public ITestUsable
{
	GENERATED_BODY()
public:
	virtual bool IsLocked() const = 0;
};

UCLASS(Abstract, Config = Game)
class UReflectedBase : public UObject
{
	GENERATED_BODY()
public:
	UReflectedBase();

	/** True if the class that is being created overrides OnPing(). Set by the constructor. */
	bool bIsOnPingOverridden = false;

	UPROPERTY()
	int32 BaseNumber = 7;
	UPROPERTY(Replicated)
	int32 Shared = 0;

	UFUNCTION(BlueprintNativeEvent)
	FString OnPing(int32 count, FString& outText);
	UFUNCTION(BlueprintImplementableEvent)
	int32 OnIdle(FString& text);

	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& outProperties) const override {}
};

UCLASS()
class UReflectedObject : public UReflectedBase, public ITestLockable
{
	GENERATED_BODY()
public:
	UPROPERTY()
	uint8 bFirst : 1;
	UPROPERTY()
	uint8 bSecond : 1;
	UPROPERTY(SaveGame, EditDefaultsOnly, Category = "Test")
	bool bWhole = true;
	UPROPERTY()
	int8 Tiny = -3;
	UPROPERTY()
	uint64 Large = 1ull << 63;
	UPROPERTY()
	double Fraction = 0.1;
	UPROPERTY()
	ETestOre Ore = ETestOre::Copper;
	UPROPERTY()
	TEnumAsByte<ETestPurity> Purity = TP_Rich;
	UPROPERTY()
	FName Name = "Some Name";
	UPROPERTY()
	FText Words;
	UPROPERTY()
	FTestStack Stack;
	UPROPERTY()
	TObjectPtr<UReflectedObject> Friend;
	UPROPERTY(ReplicatedUsing = OnRep_Pair)
	UObject* Pair[2] = {};
	UPROPERTY()
	TSubclassOf<UReflectedBase> Kind;
	UPROPERTY()
	TWeakObjectPtr<UObject> Weak;
	UPROPERTY()
	TSoftObjectPtr<UObject> Soft;
	UPROPERTY()
	TSoftClassPtr<UReflectedBase> SoftKind;
	UPROPERTY()
	TScriptInterface<ITestUsable> Usable;
	UPROPERTY()
	TArray<FTestStack> Stacks;
	UPROPERTY()
	TMap<FString, int32> Options;
	UPROPERTY()
	TMap<TObjectPtr<UObject>, FTestKey> Keys;
	UPROPERTY()
	TSet<ETestOre> Ores;
	UPROPERTY()
	FTestCount Counter;
	UPROPERTY(BlueprintAssignable, Transient)
	FTestChanged OnChanged;
	UPROPERTY(Replicated)
	float Last = 0;

	UFUNCTION()
	void OnRep_Pair() {}
	UFUNCTION(Exec)
	void Remember(
		bool on, int32 number, ETestOre ore, float fraction, FName name, TSubclassOf<UReflectedBase> type, FString text);
	UFUNCTION()
	static int32 Add(int32 a, int32 b) { return a + b; }
	UFUNCTION()
	void HandleChanged(uint8 small, const FString& text);
	UFUNCTION()
	int32 Double(int32 value) const { return value * 2; }
	UFUNCTION(BlueprintAuthorityOnly)
	void Decide() { Calls.Add(TEXT("decided")); }
	/** Accepts any struct, so only its own exec function can read the parameters. */
	UFUNCTION(CustomThunk)
	static int32 Measure(const int32& anyStruct);
	static void execMeasure(UObject* object, void* parameters) { *static_cast<int32*>(parameters) = 77; }
	UFUNCTION(Server, Reliable, WithValidation)
	void Server_Press(const FTestStack& stack, int32 times);

	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& outProperties) const override {}
	FString OnPing_Implementation(int32 count, FString& outText) override;
	int32 Use_Implementation(int32 strength, FString& outAnswer) const override;
	bool IsLocked() const override { return true; }
	int32 GetFunctionCallspace(UFunction* function, FFrame* stack) override { return Callspace; }
	bool CallRemoteFunction(UFunction* function, void* parameters, FOutParmRec* outParameters, FFrame* stack) override;

	/** Arguments of all calls. */
	TArray<FString> Calls;
	int32 Callspace = FunctionCallspace::Local;

private:
	UPROPERTY()
	int32 Secret = 5;
};
