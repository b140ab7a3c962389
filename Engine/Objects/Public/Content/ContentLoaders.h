#pragma once

#include "Content/ContentValue.h"
#include "Content/ScriptBody.h"
#include "UObject/Class.h"

class UPackage;

/** Finds a class by a path or name from a content file, and loads it if necessary. Reports an error if there is none. */
ENGINE_API UClass* FindContentClass(const FContentValue& name, FContentErrors& errors);

/** Same as FindContentClass, for an asset of the given class. */
ENGINE_API UObject* FindContentAsset(const FContentValue& name, const UClass* type, FContentErrors& errors);

/** Reports members whose names are not in `words`, because nothing would read them. For loaders with their own format. */
ENGINE_API void CheckContentWords(const FContentValue& value, std::initializer_list<const TCHAR*> words, FContentErrors& errors);

/**
 * Creates an asset that consists of more than the reflected members of its class, for example a table, a curve or a map.
 *
 * `body` is the whole entry of the content file. If the asset cannot be created, reports the reason in `errors` and returns null.
 */
using FAssetLoader = UObject* (*)(UPackage* package, FName name, const FContentValue& body, FContentErrors& errors);

/**
 * Registers a loader for entries with this "type". Define one global object of this type for each loader.
 *
 * `classPath` is needed if `type` differs from the name of the created class, because other code searches for the assets by class.
 */
struct ENGINE_API FAssetLoaderRegistration
{
	FAssetLoaderRegistration(const TCHAR* type, FAssetLoader loader, const TCHAR* classPath = nullptr);
};

/** Returns the registered loader. Null if assets of this type consist only of reflected members. */
ENGINE_API FAssetLoader FindAssetLoader(const FString& type);
/** Returns the `classPath` with which the loader was registered. Empty if the type has the name of its class. */
ENGINE_API FString FindAssetLoaderClass(const FString& type);

/**
 * Registers the body of an event under a name that content files can use. Define one global object of this type for each
 * body. If a name is registered twice, the first body counts and the second is reported.
 *
 * `parameters` is needed for functions that no parent declares. It returns a struct or function with the same parameters.
 */
struct ENGINE_API FScriptBodyRegistration
{
	FScriptBodyRegistration(const TCHAR* name, FTypedScriptBody body, const UStruct* (*parameters)() = nullptr);
};
