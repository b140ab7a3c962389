#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "TemporaryFolder.h"
#include "UObject/Class.h"

// Helpers for tests that need content. To declare a class, use FContentClassBuilder (Content/ContentClassBuilder.h).

/** Content files under their own root. The files and everything loaded from them are removed at the end of the test. */
class FContentFolder
{
public:
	/** @param root   Root path of the content, such as "/Test/". */
	explicit FContentFolder(const TCHAR* root);
	~FContentFolder();
	FContentFolder(const FContentFolder&) = delete;

	/** Writes and registers a content file. `file` may contain folders. */
	void Write(const TCHAR* file, const char* json) const;
	/**
	 * Writes the map "Ground": flat land with a player start.
	 *
	 * @param boxes    Boxes of the land, 1000 high so that their tops lie at 0: `{ "X": 2000, "Y": 2000, "Z": 1000 }`, and more.
	 * @param actors   Other actors of the map: `"Iron": { "class": "Node_Iron" }`, and more.
	 */
	void WriteGround(const char* boxes, const char* actors = "") const;

private:
	FString Root;
	FTemporaryFolder Folder;
};

/**
 * Records the calls of script events, each as "Name(3,text)":
 *
 *	FCallRecorder calls;
 *	FContentClassBuilder(...).AddFunction(TEXT("OnChanged"), calls.Record(), nullptr).Load();
 */
class FCallRecorder
{
public:
	/** Returns a function body for the event. The event then returns zero, null or an empty value. */
	FScriptBody Record();

	TArray<FString> Calls;
};

/** Marks an object, class or struct type as garbage. It stays in memory until the next garbage collection. */
inline void Kill(UObject* object)
{
	object->MarkAsGarbage();
}
