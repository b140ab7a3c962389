#pragma once

#include "Containers/Set.h"
#include "InputCoreTypes.h"
#include "Math/Vector.h"
#include "Templates/Function.h"
#include "Templates/SubclassOf.h"
#include "UObject/WeakObjectPtr.h"

class AActor;
class AQPCharacterPlayer;
class AQPHologram;
class AQPPlayerController;
class UQPInteractWidget;
class UQPInventoryComponent;
class UQPItemDescriptor;
class USampleRequests;
struct FRuntimeBuildableInstanceData;

enum class ESampleRound : uint8
{
	/** What everybody can do: pick up, store, craft, die, and talk about it. */
	Camp,
	/** A player sees to hotbars, lists and filters: `PlayHabitsRound`. */
	Habits,
	/** They are as the player left them, whatever machine the player sits at: `PlayHabitsReturnRound`. */
	HabitsReturn,
	/** Machines and their power. For one player at a time. */
	Factory,
	/** The build gun. */
	Building,
	/** With the gun alone: from iron in the ground to plates in a container. For two players at a time. */
	Chain,
	/** Whoever built that comes back another day, and it still works. */
	Return,
	/** The waterworks: tank, valve and pump. For one player at a time. */
	Water,
	/** The base centre and its first milestone. For a host and somebody who joins. */
	Hub,
	/** Both come back another day, and have it all. */
	HubReturn,
	/** Other keys for using things, which stay another day. */
	Keys
};

/**
 * Lets the player at this machine go once through a part of the sample game by itself: it walks, looks, presses the use key, and asks the
 * server for what windows would ask. It hosts or has joined; either way it only knows what its own machine shows.
 *
 * The log tells what happens. `PlayRound` and its like on the console start it; tests tick it themselves.
 */
class SAMPLESCRIPTS_API FSampleRound
{
public:
	explicit FSampleRound(AQPPlayerController* player, ESampleRound round = ESampleRound::Camp);
	FSampleRound(const FSampleRound&) = delete;

	/** Once a frame. */
	void Tick(float deltaSeconds);
	bool IsOver() const { return NumDone == Steps.Num() || !Failure.IsEmpty(); }
	/** What did not happen; empty while all goes well. */
	const FString& GetFailure() const { return Failure; }
	int32 GetNumStepsDone() const { return NumDone; }

private:
	struct FStep
	{
		/** "open the container" */
		const TCHAR* Wish;
		/** In every frame, until it answers true. */
		TFunction<bool()> Try;
		/** What to say about it then. */
		TFunction<FString()> Tell;
	};

	void PlanStart();
	void PlanPockets();
	void PlanContainer();
	void PlanBench();
	void PlanDeath();
	void PlanSigns();
	void PlanHabits();
	void PlanHabitsReturn();
	void PlanFactory();
	void PlanFire();
	void PlanSmelting();
	void PlanBlownFuse();
	void PlanBuilding();
	void PlanChain();
	void PlanReturn();
	void PlanWater();
	void PlanHub();
	void PlanHubReturn();
	void PlanHubEnd();
	void PlanKeys();
	/** Out of the container that is open by then. */
	void PlanTakingSupplies();

	// What a person does: with the mouse and keys, as far as the game has them. The first two answer whether they are done.

	/** Presses the key, or lets it go. Nothing happens when it is so already. */
	void Hold(const FKey& key, bool isHeld);
	/** The keys that the player has chosen for using things. */
	void HoldUse(bool isHeld);
	/** Presses it for a frame, and again when nothing has come of it. */
	void Tap(const FKey& key);
	/** In the window that this key opens. */
	void Write(const FKey& key, const FString& line);
	void LookAtGround();
	/** The one that is open for a thing, or null. */
	const UQPInteractWidget* GetWindow() const;
	/** Closes the window that is open, unless it is for that thing. True once none is in the way. */
	bool CloseWindow(const AActor* thing = nullptr);
	/** Goes to where it can use the thing, and looks at it. */
	bool WalkTo(const AActor* thing);
	/** A click with the build gun, and where the player stands for it. */
	struct FClick
	{
		FVector Stand;
		FVector Aim;
	};
	/** One click after another. Starts over when nothing has come of them. */
	void Build(const TCHAR* recipe, const TArray<FClick>& clicks);
	bool WalkTo(const FVector& place);
	bool Open(const AActor* thing);
	bool OpenNearest(TSubclassOf<AActor> type);
	/** As soon as the player looks at it. Lets go after a moment. */
	void Use(const AActor* thing);
	/** True once in each step. */
	bool IsFirstTry();
	/** At first, and again when somebody else came in between. */
	bool IsTimeToTry();

	AQPCharacterPlayer* GetBody() const;
	USampleRequests* GetRequests() const;
	UQPInventoryComponent* GetPockets() const;
	/** The inventory of what the player has open. */
	UQPInventoryComponent* GetOpened() const;
	AActor* FindNearest(TSubclassOf<AActor> type, TFunctionRef<bool(const AActor*)> isWanted) const;
	/** The nearest one that stands at least so high. */
	AActor* FindNearest(const TCHAR* folder, const TCHAR* name, double lowest) const;
	template <typename T>
	T* FindMachine(const TCHAR* folder, const TCHAR* name, double lowest = -1000) const
	{
		return static_cast<T*>(FindNearest(folder, name, lowest));
	}
	static TSubclassOf<UQPItemDescriptor> FindItem(const TCHAR* name);
	static TSubclassOf<UQPItemDescriptor> Plate();
	static TSubclassOf<UQPItemDescriptor> Ingot();
	/** What the game remembers for this player. */
	FString TellOfHabits() const;
	static int32 Count(const UQPInventoryComponent* inventory, TSubclassOf<UQPItemDescriptor> item = nullptr);
	/** "15 Iron Plate, 5 Iron Plate" */
	static FString List(const UQPInventoryComponent* inventory);
	/** A slot of what the player has open: with as many plates as were split off, or with more. */
	int32 FindStack(bool isSmall) const;
	int32 CountPossessions() const;
	/** Of what the player is about to build. */
	const AQPHologram* GetPreview() const;
	/** Why it cannot be built, or nothing. */
	FString TellOfPreview() const;
	/** The one that the player has built. */
	const FRuntimeBuildableInstanceData* FindFloor() const;
	void LookAtFloor();
	/** The iron on which the player builds. */
	bool FindNode();
	/** With a stack of the wood that the player carries. True once it is there. */
	bool FeedFire(AActor* burner);
	/** What the player has built there, seen from the node. */
	AActor* FindBuilt(const TCHAR* folder, const TCHAR* name, const FVector& place) const;

	/** What all players have earned. */
	bool HasAllProgress() const;
	FString TellOfProgress() const;

	/** Brings the dead back. */
	static const FKey NewLifeKey;

	const TWeakObjectPtr<AQPPlayerController> Player;
	const FString Name;
	TArray<FStep> Steps;
	int32 NumDone = 0;
	FString Failure;

	float DeltaSeconds = 0.f;
	/** Since the step began. */
	float StepTime = 0.f;
	float NextTry = 0.f;
	/** For which the player has looked at what it wants to use, or held the key. */
	float LookTime = 0.f;
	/** Until the key may be pressed again. */
	float RestTime = 0.f;
	TSet<FKey> HeldKeys;
	bool IsUsing = false;
	/** Where the player goes, or went last, and how near it wants to come. */
	TWeakObjectPtr<const AActor> Goal;
	double Reach = 0.;
	/** The next place on the way there, and how long that holds. */
	FVector NextPlace = FVector::ZeroVector;
	float WayTime = 0.f;
	/** For which the player has been there without seeing the thing. */
	float IdleTime = 0.f;
	/** Of those that the present building needs. */
	int32 NumClicks = 0;
	/** In the frame before. */
	FVector LookedFrom = FVector::ZeroVector;
	/** On which the player builds. */
	FVector Node = FVector::ZeroVector;
	bool HasTried = false;
	/** What a step remembers for later ones. */
	int32 Remembered = 0;
	FVector Place = FVector::ZeroVector;
};
