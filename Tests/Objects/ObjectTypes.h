#pragma once

#include "Containers/Map.h"
#include "Containers/Set.h"
#include "UObject/ObjectGlobals.h"
#include "UObject/ScriptDelegates.h"
#include "UObject/SoftObjectPtr.h"
#include "ObjectTypes.generated.h"

// Objects with parts, references and settings, for tests of creation, collection, saved data and content

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FPartEvent);

/** A part of another object. Records its creation and destruction. */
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

	/** Events of all parts in their order, with the name of the part: "init", "load", "begin" and "finish". */
	static TArray<FString> Log;
	void PostInitProperties() override { Note(TEXT("init ")); }
	void PostLoad() override { Note(TEXT("load ")); }
	void BeginDestroy() override { Note(TEXT("begin ")); }
	void FinishDestroy() override { Note(TEXT("finish ")); }

	/** Provides the parameter list for functions of content. */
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

/** Creates parts in its constructor, and refers to them in every possible way. */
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
	/** Each machine has its own copies of these objects. */
	UPROPERTY(Instanced)
	TArray<TObjectPtr<UTestPart>> Extras;
	UPROPERTY()
	FString Label = TEXT("plain");
	UPROPERTY(AssetRegistrySearchable)
	int32 Tier = 1;
	UPROPERTY(Transient)
	int32 Cached = 0;

	/** Not reflected, so it keeps the value from the constructor. */
	UObject* Self;
	/** Class of the object while the native constructor ran. */
	UClass* ClassInConstructor;
	bool bStartIsOverridden;

	UFUNCTION()
	void HandleStarted() { ++NumStarts; }
	int32 NumStarts = 0;

	UFUNCTION(BlueprintImplementableEvent)
	int32 Start(int32 speed, FString& outReport);
};

/** Replaces one part of its base class, and leaves out another. */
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

/** Keeps objects alive with every type of reference. */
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

/** Abstract, so no object of it can be created. */
UCLASS(Abstract)
class UTestAbstract : public UObject
{
	GENERATED_BODY()
};

/** Its constructor creates a part. If a test sets bReady, it also creates an object without a name, which is not allowed there. */
UCLASS()
class UTestClumsy : public UObject
{
	GENERATED_BODY()
public:
	UTestClumsy();
	static bool bReady;
};

/** Can only be created inside a machine. */
UCLASS(Within = TestMachine)
class UTestInnerPart : public UObject
{
	GENERATED_BODY()
};
