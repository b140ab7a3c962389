#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "TemporaryFolder.h"
#include "UObject/Class.h"

// Content for tests. Classes are declared with FContentClassBuilder (Content/ContentClassBuilder.h); the following helps around it.

/** Content files under a root of their own, taken out at the end of the test together with what was loaded of them. */
class FContentFolder
{
public:
	/** @param root   "/Test/" */
	explicit FContentFolder(const TCHAR* root);
	~FContentFolder();
	FContentFolder(const FContentFolder&) = delete;

	/** `file` may lie in folders. The content is known from here on. */
	void Write(const TCHAR* file, const char* json) const;
	/**
	 * The map "Ground": flat land, and a place where players begin.
	 *
	 * @param boxes    Of the land, 1000 high, so that their tops lie at 0: `{ "X": 2000, "Y": 2000, "Z": 1000 }`, and more.
	 * @param actors   What else there is: `"Iron": { "class": "Node_Iron" }`, and more.
	 */
	void WriteGround(const char* boxes, const char* actors = "") const;

private:
	FString Root;
	FTemporaryFolder Folder;
};

/**
 * Notes the calls of script events, each as "Name(3,text)":
 *
 *	FCallRecorder calls;
 *	FContentClassBuilder(...).AddFunction(TEXT("OnChanged"), calls.Record(), nullptr).Load();
 */
class FCallRecorder
{
public:
	/** The body to give to the event. It answers with zero, null or empty. */
	FScriptBody Record();

	TArray<FString> Calls;
};

/** Puts an object, class or struct type into the state between its death and the next collection. */
inline void Kill(UObject* object)
{
	object->MarkAsGarbage();
}
