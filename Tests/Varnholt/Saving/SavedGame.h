#pragma once

#include "Saving/SaveHeader.h"
#include "Saving/SaveRecords.h"
#include "TestWorld.h"

class UQPSaveSession;

/** A save as its file has it, taken apart without the help of those who load games. */
struct FSavedGame
{
	FSaveHeader Header;
	/** The body, decompressed. */
	TArray64<uint8> Bytes;
	FWorldSaveData World;

	struct FObject
	{
		FString Class;
		/** Members by name, and what the object writes itself without one. */
		TMap<FString, TArray<uint8>> Members;
	};
	/** Of all records, by "level::path". */
	TMap<FString, FObject> Objects;

	/** Fails the test when there is no such save, or one that cannot be read. */
	explicit FSavedGame(const TCHAR* saveName);

	/** One line for each member that is not the same in both. Clocks go on between two saves, and are left out. */
	TArray<FString> FindDifferences(const FSavedGame& other) const;
};

/** Makes a file of a header and a body. */
void WriteSave(const FString& saveName, FSaveHeader header, const TArray64<uint8>& body);

/** A server's world of the sample game, new or from a save. */
class FSavedWorld : public FTestWorld
{
public:
	/** @param options   "?loadgame=Name" */
	explicit FSavedWorld(const TCHAR* map, const FString& options = FString());

	UQPSaveSession& GetSession() const;
	/** As the world stands at this moment. Returns when the file is there. */
	void Save(const TCHAR* saveName);
};
