#pragma once

#include "Containers/Map.h"
#include "Containers/String.h"
#include "Delegates/Delegate.h"
#include "Internationalization/Text.h"
#include "Math/Math.h"

class UWorld;

/** Something that holds graphics memory. */
struct FGraphicsResource
{
	FString Name;
	FString Type;
	int64 Bytes;
};

/** Events that belong to the program rather than to any world. Raised on the game thread. */
struct ENGINE_API FCoreDelegates
{
	enum class EOnScreenMessageSeverity : uint8
	{
		Info,
		Warning,
		Error,
	};
	using FSeverityMessageMap = TMultiMap<EOnScreenMessageSeverity, FText>;

	/** The program is about to exit: everything still stands. */
	static TMulticastDelegate<void()> OnPreExit;
	/** Asks for lines to show on the screen. */
	static TMulticastDelegate<void(FSeverityMessageMap&)> OnGetOnScreenMessages;
	/** Asks for everything that holds graphics memory. */
	static TMulticastDelegate<void(TArray<FGraphicsResource>&)> OnGetGraphicsResources;
	/** A save was loaded: whether it had been edited. Also raised with false when a game ends. */
	static TMulticastDelegate<void(bool isEdited)> LoadedSaveGameChanged;
	/** Where the local player looks from, with every tick of the player. */
	static TMulticastDelegate<void(FVector location, FRotator rotation)> ZRT_PlayerLocationChanged;
	/** The overlay of the online service opened or closed. */
	static TMulticastDelegate<void(bool isOpen)> OnlineOverlayStateChanged;
};

/** Events around the loading of maps. */
struct ENGINE_API FCoreUObjectDelegates
{
	/** Before the old world is torn down. */
	static TMulticastDelegate<void(const FString& mapName)> PreLoadMap;
	static TMulticastDelegate<void(UWorld*)> PostLoadMapWithWorld;
};
