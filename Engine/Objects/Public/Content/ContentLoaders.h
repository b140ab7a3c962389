#pragma once

#include "Content/ContentValue.h"
#include "Content/ScriptBody.h"
#include "UObject/Class.h"

class UPackage;

/** Finds the class to which a path or name in a content file refers. Loads the class if necessary. Reports an error if there is none. */
ENGINE_API UClass* FindContentClass(const FContentValue& name, FContentErrors& errors);

/**
 * Finds an asset of class `type` to which a path or name in a content file refers. Loads the asset if necessary. Reports an error if there
 * is none.
 */
ENGINE_API UObject* FindContentAsset(const FContentValue& name, const UClass* type, FContentErrors& errors);

/** Reports an error for each member of `value` that is not in `words`. For loaders with their own format. */
ENGINE_API void CheckContentWords(const FContentValue& value, std::initializer_list<const TCHAR*> words, FContentErrors& errors);

/**
 * Creates an asset that needs more than reflected members, such as a table. `body` is its whole entry in the file. Reports errors and
 * returns null if it fails.
 */
using FAssetLoader = UObject* (*)(UPackage* package, FName name, const FContentValue& body, FContentErrors& errors);

/** Registers a loader for entries with this "type". Must be a global object. `classPath` is needed if `type` is not the class name. */
struct ENGINE_API FAssetLoaderRegistration
{
	FAssetLoaderRegistration(const TCHAR* type, FAssetLoader loader, const TCHAR* classPath = nullptr);
};

/** Null if the type needs no loader, because its assets have only reflected members. */
ENGINE_API FAssetLoader FindAssetLoader(const FString& type);
/** Returns the class path registered with the loader. Empty if `type` itself is the class name. */
ENGINE_API FString FindAssetLoaderClass(const FString& type);

/**
 * Registers a native function that content files can use as the body of an event. Must be a global object.
 *
 * `parameters` returns a struct whose members are the event's parameters. Pass null for events that override an inherited event.
 */
struct ENGINE_API FScriptBodyRegistration
{
	FScriptBodyRegistration(const TCHAR* name, FTypedScriptBody body, const UStruct* (*parameters)() = nullptr);
};
