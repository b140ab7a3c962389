#pragma once

#include "Containers/Map.h"
#include "Containers/Set.h"
#include "InputCoreTypes.h"
#include "Math/Box.h"
#include "Math/Vector.h"
#include "SampleRequests.h"
#include "SampleSight.h"
#include "SampleTruckWay.h"
#include "SampleWay.h"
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
 * Controls the local player through the game's own keys and windows: looks, walks, drives, opens windows and builds.
 *
 * Works for hosts and clients, and only uses what this computer knows. Functions that take a while have to be called in every frame until
 * they are done. `FSampleRound` derives from this class, and the console's `Press` uses it.
 */
class SAMPLESCRIPTS_API FSamplePerson
{
public:
	explicit FSamplePerson(AQPPlayerController* player);
	FSamplePerson(const FSamplePerson&) = delete;

	/** Has to be called once per frame, before anything else. */
	void Live(float deltaSeconds);
	/** Releases all keys and restarts the timers of the current task. Keeps the last location that the player went to. */
	void StartOver();
	/** Forgets the current goal and the path to it. */
	void ForgetWay() { Way = {}; }

	// Mouse and keyboard

	/** Presses or releases the key. Does nothing if it is in that state already. */
	void Hold(const FKey& key, bool isHeld);
	/** Returns the key that the player uses for an action, such as "MoveForward". Invalid if the player has given it to another action. */
	FKey GetKey(FName action) const;
	/** Presses or releases the player's key, or key combination, for using objects. */
	void HoldUse(bool isHeld);
	/** Presses the key for one frame. If the function is still called after that, presses the key again every two seconds. */
	void Tap(const FKey& key);
	/** Opens a text window with the key, types the line and confirms it. */
	void Write(const FKey& key, const FString& line);
	/** Returns true if the screen shows these words. */
	bool Reads(const TCHAR* words) const;
	/** Types into the text field of the open window, then clicks the button. */
	void WriteAndClick(const FString& line, const TCHAR* button);
	/** Clicks a button of the open window. Returns false if there is none with that name. */
	bool Click(const FString& button);
	/** Opens a window that belongs to the player, such as the inventory. Returns true each time when a button should be pressed there. */
	bool OpenOwn(const FKey& key);
	/** Like OpenOwn, and also clicks the button. Clicks again every two seconds as long as the function is called. */
	void ClickIn(const FKey& key, const FString& button);
	/** Presses or releases a button on the screen. */
	void HoldButton(const FString& button, bool isHeld);
	/** Clicks one button for each kind of item in the inventory: "Take Iron Plate", "Take Stone". */
	void ClickForAll(const UQPInventoryComponent* inventory, const TCHAR* verb);
	/** Types into the text field that belongs to the button, such as "Set speed". */
	void WriteBeside(const FString& button, const FString& line);
	/** Selects an option in the open window. Returns false if the window has no such choice. */
	bool Choose(const FString& what, const FString& option);
	void LookAt(const FVector& place);
	void LookAtGround();
	/** Returns the direction of the view. On foot and in trucks, the camera is controlled in different ways. */
	FRotator GetView() const;
	void TurnTo(const FRotator& view);

	// Objects and their windows

	/**
	 * Walks to where the player can use the object, and looks at it. Returns true once that is done. For a vehicle, uses the trunk if
	 * `isForTrunk` is set, otherwise the seat.
	 */
	bool WalkTo(const AActor* thing, bool isForTrunk = false);
	/** Walks to a location, or beside another player who stands there. */
	bool WalkTo(const FVector& place);
	/**
	 * Drives a truck to the object. Returns true once the truck has stopped.
	 *
	 * At a truck station, drives into its dock. If the truck is recording a route that began nearby, first returns to the route's first
	 * point, which ends the recording.
	 */
	bool DriveTo(const AActor& thing);
	/** Drives to an object without an actor. */
	bool DriveTo(const FBox& thing);
	/** Returns true if the player has to swim on the way to the current goal. */
	bool IsWayWet() const { return Way.Next.IsWet; }
	/** Returns true if there is no way to the goal, so that the player has stopped. */
	bool IsWayShut() const { return Way.Next.IsShut; }
	/** Returns true if there is no way onto the floor to which the player walks, but maybe one to its side. */
	bool IsBesideFloor() const { return Way.IsBesideFloor; }
	/** Returns true if the truck has no room to move at all. */
	bool IsShutIn() const { return Way.Road.IsEmpty(); }
	/** Presses the use key as soon as the player looks at the object, and releases it after a moment. */
	void Use(const AActor* thing);
	/** Returns true once the object's window is open. */
	bool OpenWindow(const AActor* thing);
	/** Returns true once the object's window is open and its items are replicated. */
	bool Open(const AActor* thing);
	bool OpenNearest(TSubclassOf<AActor> type);
	/** Returns the topmost window. Null if none is open. */
	const UQPInteractWidget* GetWindow() const;
	/** Closes the open window, unless it belongs to this object. Returns true if no other window is open. */
	bool CloseWindow(const AActor* thing = nullptr);

	/**
	 * Walks to a location beside the end of a track, belt or pipe, from which the end can be seen. If the player blocks the belt or pipe in
	 * their hands there, walks on to another one.
	 */
	bool WalkToSee(const FVector& end);
	bool SeesEnd(const FVector& end) const;
	/** Returns true if the player blocks the belt or pipe in their hands. */
	bool IsInWayOfLine() const;
	/** Walks onto a floor, or within reach of another object without an actor. */
	bool WalkTo(const FBox& thing);
	/** Returns what can be seen from the camera's current location. */
	FSampleSight GetSight() const;
	/** Returns true if the use key would use this object. */
	bool Sees(const AActor* thing) const;

	// Build gun

	/** Selects a building, blueprint or paint by its name. The build gun has it some frames later. */
	void TakeIntoGun(const FString& name);
	/** Returns true once the build gun has selected the paint. */
	bool TakePaint(TSubclassOf<UQPCustomizationRecipe> paint);
	/** Returns true once the hands are free. */
	bool PutGunAway();
	/** A click with the build gun, and the location where the player has to stand for it. */
	struct FClick
	{
		FVector Stand;
		FVector Aim;
	};
	/** Makes one click after the other. Starts over if nothing was built after the last one. */
	void Build(const TCHAR* recipe, const TArray<FClick>& clicks);
	/** Returns the preview in the build gun. Null if there is none. */
	const AQPHologram* GetPreview() const;
	/** Returns why the preview cannot be built, for error messages. */
	FString TellOfPreview() const;

	// State of the player and the world

	AQPCharacterPlayer* GetBody() const;
	/** Returns null until the object for requests is replicated. Rounds only use it to read which object the player has open. */
	const USampleRequests* GetRequests() const { return USampleRequests::Get(GetBody()); }
	UQPInventoryComponent* GetPockets() const;
	/** Returns the inventory of the object that the player has open. */
	UQPInventoryComponent* GetOpened() const;
	AActor* FindNearest(TSubclassOf<AActor> type, TFunctionRef<bool(const AActor*)> isWanted) const;
	template <typename T>
	T* FindNearest(TFunctionRef<bool(const T*)> isWanted = [](const T*) { return true; }) const
	{
		return static_cast<T*>(
			FindNearest(T::StaticClass(), [&](const AActor* thing) { return isWanted(static_cast<const T*>(thing)); }));
	}
	/** Returns the nearest building of this class whose Z is at least `lowest`. */
	AActor* FindNearest(const TCHAR* folder, const TCHAR* name, double lowest) const;
	template <typename T>
	T* FindMachine(const TCHAR* folder, const TCHAR* name, double lowest = -1000) const
	{
		return static_cast<T*>(FindNearest(folder, name, lowest));
	}
	/** Returns the machine's first input or output for belts. */
	static const UQPFactoryConnectionComponent* FindPort(const AActor* machine, EFactoryConnectionDirection direction);
	static TSubclassOf<UQPItemDescriptor> FindItem(const TCHAR* name);
	static TSubclassOf<UQPItemDescriptor> Plate() { return FindItem(TEXT("Desc_IronPlate")); }
	static TSubclassOf<UQPItemDescriptor> Ingot() { return FindItem(TEXT("Desc_IronIngot")); }
	static int32 Count(const UQPInventoryComponent* inventory, TSubclassOf<UQPItemDescriptor> item = nullptr);
	/** Example: "15 Iron Plate, 5 Iron Plate" */
	static FString List(const UQPInventoryComponent* inventory);

	const TWeakObjectPtr<AQPPlayerController> Player;
	const FString Name;

protected:
	/** Returns true on the first call, and then every two seconds until the task is done. */
	bool IsTimeToTry();

	/** Returns the time to add to TaskTime. Long frames are shortened, because the player can only act once in each of them. */
	float GetTaskStep() const
	{
		constexpr float LongFrame = 0.05f;
		return FMath::Min(DeltaSeconds, LongFrame);
	}

	float DeltaSeconds = 0.f;
	/** Seconds since the task began. Long frames count less. */
	float TaskTime = 0.f;
	/** Seconds for which the player has looked at the target or held the key. */
	float LookTime = 0.f;
	TSet<FKey> HeldKeys;
	/** The path to the current or last goal. Replaced for each new goal. */
	struct FWay
	{
		/** Null if the goal is a location. */
		TWeakObjectPtr<const AActor> Goal;
		bool IsForTrunk = false;
		FVector Place = FVector::ZeroVector;

		FSampleStep Next;
		/** Location of the player when the path was last searched. */
		FVector SearchedFrom = FVector::ZeroVector;
		/** Start of the grid of locations that the search checks. */
		FVector GridStart = FVector::ZeroVector;
		/** True if the last search found a path to the goal. */
		bool IsFound = false;
		/** True if the goal can only be used from farther away than usual. */
		bool IsFromAfar = false;
		/** True if there is no way onto the floor that is the goal. Then, the player may stop beside it. */
		bool IsBesideFloor = false;
		/** Seconds until the path is searched again. */
		float UntilItLooks = 0.f;
		/** True while the player stands at the end of the path. */
		bool HasStopped = false;
		/** Number of frames since the player stopped at the end of the path. */
		int32 NumFramesLooked = 0;
		/** Seconds for which the object could not be used from the end of the path. */
		float IdleTime = 0.f;
		/** Places from which the object could not be used, or where the player blocked a belt. Avoided in the next search. */
		TArray<FVector> BlindPlaces;
		TArray<FTruckPlace> Road;
		/** Index in Road of the next location. */
		int32 NextOnRoad = 0;
		/** Seconds for which the truck has stood at its goal. */
		float StandTime = 0.f;
	};
	FWay Way;
	/** Seconds for which the truck has not moved although it should. */
	float StuckTime = 0.f;

private:
	/** Starts a new path, unless the location is nearly the same as before. */
	void GoTowards(const FVector& place);
	bool DriveOn(const AQPWheeledVehicle& truck, const FTruckGoal& goal);
	/** Returns false at the end of the route, or if the truck has left it or is stuck. */
	bool FollowRoad(const AQPWheeledVehicle& truck, const FTruckGoal& goal);

	/** Returns null if the screen has no button with that name. */
	TSharedPtr<SWidget> FindButton(const FString& name) const;
	/**
	 * Walks on until the next location is at most `nearEnough` cm away. Returns true at the end of the path.
	 *
	 * @param isEnough, isBetter   see FindSampleWay. Without `isBetter`, prefers locations where the player does not block a new belt or drill.
	 */
	bool GoOn(const FBox& thing, double reach, double nearEnough, TFunctionRef<bool(const FVector&)> isEnough,
		const TFunction<bool(const FVector&)>& isBetter = nullptr);

	float NextTry = 0.f;
	/** Seconds until the use key can be pressed again. */
	float RestTime = 0.f;
	bool IsUsing = false;
	TSharedPtr<SWidget> HeldButton;
	/** Number of clicks already made for the current building. */
	int32 NumClicks = 0;
	/** Location of the player in the last frame. */
	FVector LookedFrom = FVector::ZeroVector;
};
