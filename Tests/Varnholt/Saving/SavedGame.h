#pragma once

#include "Saving/SaveHeader.h"
#include "Saving/SaveRecords.h"
#include "TestWorld.h"

#include <string>

class UQPSaveSession;

/** A save, read from its file without the game's own loading code. */
struct FSavedGame
{
	FSaveHeader Header;
	/** Decompressed body of the file. */
	TArray64<uint8> Bytes;
	FWorldSaveData World;

	struct FObject
	{
		FString Class;
		/** Members by name. Data that the object writes itself has an empty name. */
		TMap<FString, TArray<uint8>> Members;
		/** Names of the members that are arrays, except for arrays of structs. */
		TSet<FString> Lists;
	};
	/** Objects of all records, by "level::path". */
	TMap<FString, FObject> Objects;

	/** Fails the test if the save does not exist or cannot be read. */
	explicit FSavedGame(const TCHAR* saveName);

	/** Returns a line for each member that differs. Clocks are left out, because they continue between two saves. */
	TArray<FString> FindDifferences(const FSavedGame& other) const;
	/**
	 * Returns a line for each class and member that the newer save lacks, or that has another value there. Does not report what only the
	 * newer save contains, for example recipes in a list that were added to the sample game.
	 */
	TArray<FString> FindLostMembers(const FSavedGame& newer) const;
};

/** Returns the path of a save of a player without an account. */
FString GetSavePath(const FString& saveName);

/** Writes a save file with this header and body. */
void WriteSave(const FString& saveName, FSaveHeader header, const TArray64<uint8>& body);

/** A server world of the sample game, new or loaded from a save. */
class FSavedWorld : public FTestWorld
{
public:
	/** @param options   Such as "?loadgame=Name". */
	explicit FSavedWorld(const TCHAR* map, const FString& options = FString());

	UQPSaveSession& GetSession() const;
	/** Saves the current state of the world. Returns after the file is written. */
	void Save(const TCHAR* saveName);
};

/** Returns all objects of the class and its subclasses. Fails the test if there are none. */
TArray<UObject*> FindObjects(UWorld* world, const TCHAR* className);

/**
 * Spawns the actor number `index` of a world in which all are far apart from each other. Conveyors, pipes and other lines get a length
 * of 15 m.
 */
AActor* SpawnApart(UWorld* world, UClass* type, int32 index, const FVector& first = FVector(0, 0, 100));

/** Returns a line with place, size and visibility for each component of all buildings. */
std::string DescribeLooks(UWorld* world);
