#pragma once

// Base types for frames, travel and the network: tick functions, URLs, net modes and failures.

#include "Async/TaskGraphInterfaces.h"
#include "CoreMinimal.h"
#include "UObject/ObjectMacros.h"
#include "UObject/WeakObjectPtr.h"
#include "EngineBaseTypes.generated.h"

class AActor;
class UActorComponent;
class ULevel;

/** Phases of a frame, in order. Each phase ends before the next begins. */
UENUM()
enum ETickingGroup : int
{
	/** Default group. Circuits, pipes and trains are updated here, before the factory. */
	TG_PrePhysics,
	TG_StartPhysics,
	/** The factory is updated here, and nothing else. */
	TG_DuringPhysics,
	TG_EndPhysics,
	TG_PostPhysics,
	/** Runs after timers and latent actions. */
	TG_PostUpdateWork,
	TG_LastDemotable,
	TG_MAX
};

/** Kind of world update. Passed on to each tick. */
enum ELevelTick : int
{
	LEVELTICK_TimeOnly,
	LEVELTICK_ViewportsOnly,
	LEVELTICK_All,
	LEVELTICK_PauseTick
};

/**
 * A function that is called once per frame, or less often. Owned by any object.
 *
 * A copy has the same settings, but is not called until it is registered.
 */
USTRUCT()
struct ENGINE_API FTickFunction
{
	GENERATED_BODY()

	FTickFunction() = default;
	FTickFunction(const FTickFunction& other);
	FTickFunction& operator=(const FTickFunction& other);
	virtual ~FTickFunction();

	/** Adds the function to the level's world. Does nothing if it is registered already or can never tick. */
	void RegisterTickFunction(ULevel* level);
	void UnRegisterTickFunction();
	bool IsTickFunctionRegistered() const { return Schedule != nullptr; }

	/** Enables or disables the tick function. Before the first call, it is enabled if `bStartWithTickEnabled` is true. */
	void SetTickFunctionEnable(bool enable);
	bool IsTickFunctionEnabled() const { return bEnabledByCall ? bEnabled : bStartWithTickEnabled; }

	/** Runs this tick function after `function` in each frame. `function` is ignored once its `owner` is destroyed. */
	void AddPrerequisite(UObject* owner, FTickFunction& function);
	void RemovePrerequisite(UObject* owner, FTickFunction& function);

	virtual void ExecuteTick(
		float deltaTime, ELevelTick tickType, ENamedThreads::Type currentThread, const FGraphEventRef& completionEvent);
	/** Returns the owner's name for logs. */
	virtual FString DiagnosticMessage();

	UPROPERTY()
	TEnumAsByte<ETickingGroup> TickGroup = TG_PrePhysics;
	UPROPERTY()
	uint8 bTickEvenWhenPaused : 1 = false;
	UPROPERTY()
	uint8 bCanEverTick : 1 = false;
	UPROPERTY()
	uint8 bStartWithTickEnabled : 1 = true;
	UPROPERTY()
	uint8 bAllowTickOnDedicatedServer : 1 = true;
	/** This setting has no effect, because every tick runs on the game thread. */
	uint8 bRunOnAnyThread : 1 = false;
	/** Seconds between two ticks, 0 = every frame. A change takes effect after the next tick. */
	UPROPERTY()
	float TickInterval = 0.f;

private:
	friend class FTickSchedule;

	struct FPrerequisite
	{
		TWeakObjectPtr<UObject> Owner;
		FTickFunction* Function;
	};

	uint8 bEnabledByCall : 1 = false;
	uint8 bEnabled : 1 = false;
	/** Tick group in which the schedule calls the function. */
	uint8 ScheduledGroup = 0;
	/** Index in the schedule's list for this group. INDEX_NONE while the function is disabled. */
	int32 Slot = INDEX_NONE;
	class FTickSchedule* Schedule = nullptr;
	/** Time of the last tick, on the schedule's clock. */
	double LastTickTime = 0;
	uint64 LastTickFrame = 0;
	TArray<FPrerequisite> Prerequisites;
};

USTRUCT()
struct ENGINE_API FActorTickFunction : public FTickFunction
{
	GENERATED_BODY()

	void ExecuteTick(
		float deltaTime, ELevelTick tickType, ENamedThreads::Type currentThread, const FGraphEventRef& completionEvent) override;
	FString DiagnosticMessage() override;

	AActor* Target = nullptr;
};

/** Ticks a component, whether or not its actor ticks. */
USTRUCT()
struct ENGINE_API FActorComponentTickFunction : public FTickFunction
{
	GENERATED_BODY()

	void ExecuteTick(
		float deltaTime, ELevelTick tickType, ENamedThreads::Type currentThread, const FGraphEventRef& completionEvent) override;
	FString DiagnosticMessage() override;

	UActorComponent* Target = nullptr;
};

/** How a world takes part in a network game. */
enum ENetMode : int
{
	NM_Standalone,
	NM_DedicatedServer,
	NM_ListenServer,
	/** All modes before this one have authority over the world: standalone games and servers. */
	NM_Client,
	NM_MAX
};

ENGINE_API const TCHAR* ToString(ENetMode mode);

namespace ENetworkFailure
{
	enum Type
	{
		NetDriverAlreadyExists,
		NetDriverCreateFailure,
		NetDriverListenFailure,
		ConnectionLost,
		ConnectionTimeout,
		FailureReceived,
		OutdatedClient,
		OutdatedServer,
		PendingConnectionFailure,
		NetGuidMismatch,
		NetChecksumMismatch
	};

	ENGINE_API const TCHAR* ToString(Type failure);
}

namespace ETravelFailure
{
	enum Type
	{
		NoLevel,
		LoadMapFailure,
		InvalidURL,
		PackageMissing,
		PackageVersion,
		NoDownload,
		TravelFailure,
		CheatCommands,
		PendingNetGameCreateFailure,
		CloudSaveFailure,
		ServerTravelFailure,
		ClientTravelFailure
	};

	ENGINE_API const TCHAR* ToString(Type failure);
}

/** Which parts of the last URL a new URL keeps. */
UENUM()
enum ETravelType : int
{
	/** Keeps nothing. */
	TRAVEL_Absolute,
	/** Keeps only the player's name from the last URL. */
	TRAVEL_Partial,
	/** Keeps map, host and options of the last URL, except for those that the new URL contains. */
	TRAVEL_Relative,
	TRAVEL_MAX
};

/**
 * Address of a world: map, host and options ("Host:Port/Map?Key=Value?Key#Portal").
 *
 * Options keep their order. Keys ignore case.
 */
USTRUCT()
struct ENGINE_API FURL
{
	GENERATED_BODY()

	FURL() = default;
	explicit FURL(const TCHAR* localFilename);
	FURL(const FURL* base, const TCHAR* text, ETravelType type);

	bool HasOption(const TCHAR* key) const;
	/** Returns the value of the option `match` ("Key" or "Key="), or `byDefault` if it is missing. The result points into this URL. */
	const TCHAR* GetOption(const TCHAR* match, const TCHAR* byDefault) const;
	/** Adds "Key=Value" or "Key". Replaces an option with the same key. */
	void AddOption(const TCHAR* option);
	void RemoveOption(const TCHAR* key);
	/** Returns all options as "?Key=Value?Key". */
	FString GetOptions() const;

	/** Returns true if the URL names a map on this computer, not another host. */
	bool IsLocalInternal() const { return Host.IsEmpty(); }
	FString ToString(bool fullyQualified = false) const;
	FString GetHostPortString() const;
	bool operator==(const FURL& other) const;

	/** Port of URLs that name no port. Programs that run side by side need different ports. */
	static inline int32 DefaultPort = 7777;

	UPROPERTY()
	FString Protocol;
	UPROPERTY()
	FString Host;
	UPROPERTY()
	int32 Port = DefaultPort;
	UPROPERTY()
	int32 Valid = 1;
	UPROPERTY()
	FString Map;
	UPROPERTY()
	TArray<FString> Op;
	UPROPERTY()
	FString Portal;
};
