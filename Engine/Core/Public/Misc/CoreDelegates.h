#pragma once

#include "Containers/Map.h"
#include "Containers/String.h"
#include "Delegates/Delegate.h"
#include "Internationalization/Text.h"
#include "Math/Math.h"

class UWorld;

/** Object that uses graphics memory. */
struct FGraphicsResource
{
	FString Name;
	FString Type;
	int64 Bytes;
};

/** Events of the program that do not belong to a world. Called on the game thread. */
struct ENGINE_API FCoreDelegates
{
	enum class EOnScreenMessageSeverity : uint8
	{
		Info,
		Warning,
		Error,
	};
	using FSeverityMessageMap = TMultiMap<EOnScreenMessageSeverity, FText>;

	/** Called before the program exits, while all objects still exist. */
	static TMulticastDelegate<void()> OnPreExit;
	/** Called to find all messages to show on the screen. Listeners add their messages to the map. */
	static TMulticastDelegate<void(FSeverityMessageMap&)> OnGetOnScreenMessages;
	/** Called to find all objects that use graphics memory. Listeners add their objects to the array. */
	static TMulticastDelegate<void(TArray<FGraphicsResource>&)> OnGetGraphicsResources;
	/** Called after loading a save and when leaving a world. `isEdited` is true if the save was changed outside the game. */
	static TMulticastDelegate<void(bool isEdited)> LoadedSaveGameChanged;
	/** Called in every tick of the local player, with the view location and rotation. */
	static TMulticastDelegate<void(FVector location, FRotator rotation)> ZRT_PlayerLocationChanged;
	static TMulticastDelegate<void(bool isOpen)> OnlineOverlayStateChanged;
};

/** Events before and after a map is loaded. */
struct ENGINE_API FCoreUObjectDelegates
{
	/** Called before the old world is destroyed. `mapName` is the map that is loaded next. */
	static TMulticastDelegate<void(const FString& mapName)> PreLoadMap;
	static TMulticastDelegate<void(UWorld*)> PostLoadMapWithWorld;
};
