#pragma once

#include "Containers/Map.h"
#include "Containers/Set.h"
#include "InputCoreTypes.h"
#include "Math/Box.h"
#include "Math/Vector.h"
#include "SampleRequests.h"
#include "SampleSight.h"
#include "SampleTruckWay.h"
#include "Templates/Function.h"
#include "Templates/SharedPointer.h"
#include "Templates/SubclassOf.h"
#include "UObject/WeakObjectPtr.h"

class AActor;
class AQPBuildableDockingStation;
class AQPCharacterPlayer;
class AQPHologram;
class AQPPlayerController;
class AQPWheeledVehicle;
class SWidget;
class UQPCustomizationRecipe;
class UQPFactoryConnectionComponent;
class UQPInteractWidget;
class UQPInventoryComponent;
class UQPItemDescriptor;
enum class EFactoryConnectionDirection : uint8;

/**
 * Hands, feet and eyes for the player at this machine: holds keys, looks, walks, opens windows and builds, as far as the game has keys for
 * it. It hosts or has joined; either way it only knows what its own machine shows.
 *
 * All that takes a while is asked for in every frame until it is done. An `FSampleRound` is such a person; the console's `Press` has one.
 */
class SAMPLESCRIPTS_API FSamplePerson
{
public:
	explicit FSamplePerson(AQPPlayerController* player);
	FSamplePerson(const FSamplePerson&) = delete;

	/** Once a frame, before anything else. */
	void Live(float deltaSeconds);
	/** Lets everything go, and begins its task anew. It still knows where it went last. */
	void StartOver();

	// With the mouse and keys.

	/** Presses the key, or lets it go. Nothing happens when it is so already. */
	void Hold(const FKey& key, bool isHeld);
	/** The keys that the player has chosen for using things. */
	void HoldUse(bool isHeld);
	/** Presses it for a frame, and again when nothing has come of it. */
	void Tap(const FKey& key);
	/** In the window that this key opens. */
	void Write(const FKey& key, const FString& line);
	/** Whether these words are on the screen. */
	bool Reads(const TCHAR* words) const;
	/** Writes into the line of the open window, and clicks that button of it. */
	void WriteAndClick(const FString& line, const TCHAR* button);
	/** Presses that button of the open window. False when there is none. */
	bool Click(const FString& button);
	/** Opens one of the player's own windows, which are for no thing. True whenever it is time to press something there. */
	bool OpenOwn(const FKey& key);
	/** Presses a button there, again and again until nobody asks for it any more. */
	void ClickIn(const FKey& key, const FString& button);
	/** Presses that button, or lets it go. */
	void HoldButton(const FString& button, bool isHeld);
	/** The same for each kind of thing in that inventory: "Take Iron Plate", "Take Stone". */
	void ClickForAll(const UQPInventoryComponent* inventory, const TCHAR* verb);
	/** Into the line of a list that has such a button: "Set speed". */
	void WriteBeside(const FString& button, const FString& line);
	/** Of what the open window lets choose. False when it does not. */
	bool Choose(const FString& what, const FString& option);
	void LookAt(const FVector& place);
	void LookAtGround();
	/** Where the player looks. Who drives a truck turns their eyes in other ways than those on foot. */
	FRotator GetView() const;
	void TurnTo(const FRotator& view);

	// Things and their windows.

	/** Goes to where it can use the thing, and looks at it. True once it is there. A vehicle is for driving, or has a trunk to open. */
	bool WalkTo(const AActor* thing, bool isForTrunk = false);
	/** Or beside whoever stands there. */
	bool WalkTo(const FVector& place);
	/**
	 * In a truck: to the thing, into the dock of a truck station, or back to where the truck has begun to learn its way if that is
	 * there. True once it stands.
	 */
	bool DriveTo(const AActor& thing);
	/** To what has no actor. */
	bool DriveTo(const FBox& thing);
	/** So much stands around the truck that it cannot set out. */
	bool IsShutIn() const { return Way.Road.IsEmpty(); }
	/** As soon as the player looks at it. Lets go after a moment. */
	void Use(const AActor* thing);
	/** True once its window is open. */
	bool OpenWindow(const AActor* thing);
	/** True once its window is open, and the player sees what is in it. */
	bool Open(const AActor* thing);
	bool OpenNearest(TSubclassOf<AActor> type);
	/** The one that is open for a thing, or null. */
	const UQPInteractWidget* GetWindow() const;
	/** Closes the window that is open, unless it is for that thing. True once none is in the way. */
	bool CloseWindow(const AActor* thing = nullptr);

	/** Beside the end of a track or the like, to where it can be seen. */
	bool WalkToSee(const FVector& end);
	bool SeesEnd(const FVector& end) const;
	/** Looks at a belt that shuts the way there, for a jump over it. False when there is none. */
	bool TurnToBelt(const FVector& place);
	/** Within reach of what has no actor. */
	bool WalkTo(const FBox& thing);
	/** From where the player looks now. */
	FSampleSight GetSight() const;
	/** Whether the use key would be for it. */
	bool Sees(const AActor* thing) const;

	// The build gun.

	/** Finds a building, a drawing or a paint by its name. It is in the gun a little later. */
	void TakeIntoGun(const FString& name);
	/** True once the gun paints with it. */
	bool TakePaint(TSubclassOf<UQPCustomizationRecipe> paint);
	/** True once the hands are free of it. */
	bool PutGunAway();
	/** A click with it, and where the player stands for that. */
	struct FClick
	{
		FVector Stand;
		FVector Aim;
	};
	/** One click after another. Starts over when nothing has come of them. */
	void Build(const TCHAR* recipe, const TArray<FClick>& clicks);
	/** Of what the player is about to build. */
	const AQPHologram* GetPreview() const;
	/** Why it cannot be built, or nothing. */
	FString TellOfPreview() const;

	// What it knows.

	AQPCharacterPlayer* GetBody() const;
	/** Null until they have arrived. The rounds only ask them what is open. */
	const USampleRequests* GetRequests() const { return USampleRequests::Get(GetBody()); }
	UQPInventoryComponent* GetPockets() const;
	/** The inventory of what the player has open. */
	UQPInventoryComponent* GetOpened() const;
	AActor* FindNearest(TSubclassOf<AActor> type, TFunctionRef<bool(const AActor*)> isWanted) const;
	template <typename T>
	T* FindNearest(TFunctionRef<bool(const T*)> isWanted = [](const T*) { return true; }) const
	{
		return static_cast<T*>(
			FindNearest(T::StaticClass(), [&](const AActor* thing) { return isWanted(static_cast<const T*>(thing)); }));
	}
	/** The nearest one that stands at least so high. */
	AActor* FindNearest(const TCHAR* folder, const TCHAR* name, double lowest) const;
	template <typename T>
	T* FindMachine(const TCHAR* folder, const TCHAR* name, double lowest = -1000) const
	{
		return static_cast<T*>(FindNearest(folder, name, lowest));
	}
	/** Where items come into a machine, or out of it: the first one. */
	static const UQPFactoryConnectionComponent* FindPort(const AActor* machine, EFactoryConnectionDirection direction);
	static TSubclassOf<UQPItemDescriptor> FindItem(const TCHAR* name);
	static TSubclassOf<UQPItemDescriptor> Plate() { return FindItem(TEXT("Desc_IronPlate")); }
	static TSubclassOf<UQPItemDescriptor> Ingot() { return FindItem(TEXT("Desc_IronIngot")); }
	static int32 Count(const UQPInventoryComponent* inventory, TSubclassOf<UQPItemDescriptor> item = nullptr);
	/** "15 Iron Plate, 5 Iron Plate" */
	static FString List(const UQPInventoryComponent* inventory);

	const TWeakObjectPtr<AQPPlayerController> Player;
	const FString Name;

protected:
	/** At first, and again when somebody else came in between. */
	bool IsTimeToTry();

	/** What this frame adds to the time of a task. Whoever sees little of the game gets to do little in it: long frames hardly count. */
	float GetTaskStep() const
	{
		constexpr float LongFrame = 0.05f;
		return FMath::Min(DeltaSeconds, LongFrame);
	}

	float DeltaSeconds = 0.f;
	/** Since it started over. Of long frames, only the beginning counts. */
	float TaskTime = 0.f;
	/** For which the player has looked at what it wants to use, or held the key. */
	float LookTime = 0.f;
	TSet<FKey> HeldKeys;
	/** Where the player goes or drives, or went last. It is new for each goal. */
	struct FWay
	{
		/** Null for a place. */
		TWeakObjectPtr<const AActor> Goal;
		bool IsForTrunk = false;
		FVector Place = FVector::ZeroVector;

		/** The next place on the way there, and how long that holds. */
		FVector NextPlace = FVector::ZeroVector;
		float UntilItLooks = 0.f;
		/** NextPlace is the end of the way, not a corner. */
		bool IsLastPlace = false;
		/** The player stands where they wanted to. */
		bool HasStopped = false;
		/** For so many frames now. */
		int32 NumFramesLooked = 0;
		/** For so long without being able to use the thing. */
		float IdleTime = 0.f;
		/** Where that was so. */
		TArray<FVector> BlindPlaces;
		/** The way of a truck, and the next place on it. */
		TArray<FTruckPlace> Road;
		int32 NextOnRoad = 0;
		/** The truck learns its way, and has been somewhere else before. */
		bool IsWayBack = false;
	};
	FWay Way;
	/** For which the truck has not moved, although it should. */
	float StuckTime = 0.f;

private:
	/** The way there is new, unless it is about the same place as before. */
	void GoTowards(const FVector& place);
	/** @param station   whose dock that is, or null */
	bool DriveOn(const AQPWheeledVehicle& truck, FTruckGoal goal, const AQPBuildableDockingStation* station);
	/** False where it ends, and where the truck has lost it or cannot go on. */
	bool FollowRoad(const AQPWheeledVehicle& truck, const FTruckGoal& goal);

	/** Null when there is none of that name on the screen. */
	TSharedPtr<SWidget> FindButton(const FString& name) const;
	/** On the way there, until the next place on it is that near. */
	bool GoOn(const FBox& thing, double reach, double nearEnough, TFunctionRef<bool(const FVector&)> isEnough);

	float NextTry = 0.f;
	/** Until the key may be pressed again. */
	float RestTime = 0.f;
	bool IsUsing = false;
	TSharedPtr<SWidget> HeldButton;
	/** Of those that the present building needs. */
	int32 NumClicks = 0;
	/** In the frame before. */
	FVector LookedFrom = FVector::ZeroVector;
};
