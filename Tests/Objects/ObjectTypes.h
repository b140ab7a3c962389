#pragma once

#include "Containers/Map.h"
#include "Containers/Set.h"
#include "UObject/ObjectGlobals.h"
#include "UObject/ScriptDelegates.h"
#include "UObject/SoftObjectPtr.h"
#include "ObjectTypes.generated.h"

// Objects with parts, references and settings, as the tests of creation, collection, data and content need them.

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FPartEvent);

/** A part of something, which notes how it lives and dies. */
UCLASS(Config = Game)
class UTestPart : public UObject
{
	GENERATED_BODY()
public:
	UPROPERTY(SaveGame)
	int32 Size = 1;
	UPROPERTY(Config)
	float Wear = 0.5f;
	UPROPERTY()
	TObjectPtr<UObject> Other;

	/** "init", "load", "begin", "finish" of all parts, in order, with their names. */
	static TArray<FString> Log;
	void PostInitProperties() override { Note(TEXT("init ")); }
	void PostLoad() override { Note(TEXT("load ")); }
	void BeginDestroy() override { Note(TEXT("begin ")); }
	void FinishDestroy() override { Note(TEXT("finish ")); }

	/** Gives functions of content its parameter. */
	UFUNCTION()
	void Resume(int32 link) {}

private:
	void Note(const TCHAR* what) { Log.Add(what + GetName()); }
};

UCLASS()
class UTestLargePart : public UTestPart
{
	GENERATED_BODY()
public:
	UTestLargePart() { Size = 10; }
};

/** Makes parts in its constructor, and points at them in every way. */
UCLASS()
class UTestMachine : public UObject
{
	GENERATED_BODY()
public:
	explicit UTestMachine(const FObjectInitializer& initializer = FObjectInitializer::Get());

	UPROPERTY()
	TObjectPtr<UTestPart> Engine;
	UPROPERTY()
	TObjectPtr<UTestPart> Spare;
	UPROPERTY()
	TArray<TObjectPtr<UTestPart>> Parts;
	UPROPERTY()
	TMap<FName, TObjectPtr<UTestPart>> ByName;
	UPROPERTY()
	TWeakObjectPtr<UTestPart> WeakEngine;
	UPROPERTY()
	FPartEvent OnStarted;
	/** Each machine has extras of its own. */
	UPROPERTY(Instanced)
	TArray<TObjectPtr<UTestPart>> Extras;
	UPROPERTY()
	FString Label = TEXT("plain");
	UPROPERTY(AssetRegistrySearchable)
	int32 Tier = 1;
	UPROPERTY(Transient)
	int32 Cached = 0;

	/** Not reflected: the constructor's value stays. */
	UObject* Self;
	/** The class as the native constructor saw it. */
	UClass* ClassInConstructor;
	bool bStartIsOverridden;

	UFUNCTION()
	void HandleStarted() { ++NumStarts; }
	int32 NumStarts = 0;

	UFUNCTION(BlueprintImplementableEvent)
	int32 Start(int32 speed, FString& outReport);
};

/** Replaces one part and leaves another out. */
UCLASS()
class UTestLargeMachine : public UTestMachine
{
	GENERATED_BODY()
public:
	UTestLargeMachine();
};

USTRUCT()
struct FTestLoad
{
	GENERATED_BODY()

	UPROPERTY()
	TObjectPtr<UObject> Object;
	UPROPERTY()
	TMap<int32, TObjectPtr<UObject>> Numbered;
};

/** Holds on to objects by every kind of reference. */
UCLASS()
class UTestHolder : public UObject
{
	GENERATED_BODY()
public:
	UPROPERTY()
	TObjectPtr<UObject> Single;
	UPROPERTY()
	UObject* Pair[2] = {};
	UPROPERTY()
	TArray<TObjectPtr<UObject>> List;
	UPROPERTY()
	TMap<TObjectPtr<UObject>, int32> Keys;
	UPROPERTY()
	TMap<FName, TObjectPtr<UObject>> Values;
	UPROPERTY()
	TSet<TObjectPtr<UObject>> Set;
	UPROPERTY()
	TArray<FTestLoad> Loads;
	UPROPERTY()
	TWeakObjectPtr<UObject> Weak;

	UObject* Unreflected = nullptr;
	/** Reported by AddReferencedObjects. */
	TArray<UObject*> Reported;

	static void AddReferencedObjects(UObject* self, FReferenceCollector& collector);
};

/** Cannot be made. */
UCLASS(Abstract)
class UTestAbstract : public UObject
{
	GENERATED_BODY()
};

/** Makes a part, then something nameless in its constructor, once it was told to. */
UCLASS()
class UTestClumsy : public UObject
{
	GENERATED_BODY()
public:
	UTestClumsy();
	static bool bReady;
};

/** Lives in machines only. */
UCLASS(Within = TestMachine)
class UTestInnerPart : public UObject
{
	GENERATED_BODY()
};
