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

/**
 * Reports an error for each member of `value` whose name is not in `words`, because this member would have no effect. Used by loaders of
 * assets that have their own format.
 */
ENGINE_API void CheckContentWords(const FContentValue& value, std::initializer_list<const TCHAR*> words, FContentErrors& errors);

/**
 * Creates an asset that consists of more than the reflected members of its class, for example a table, a curve or a map.
 *
 * `body` is the whole entry of the content file. If the asset cannot be created, reports the reason in `errors` and returns null.
 */
using FAssetLoader = UObject* (*)(UPackage* package, FName name, const FContentValue& body, FContentErrors& errors);

/**
 * Registers a loader for entries of content files with this "type". Has to be a global object.
 *
 * `classPath` is necessary if `type` is not the name of the created class. It is needed to find the assets by their class.
 */
struct ENGINE_API FAssetLoaderRegistration
{
	FAssetLoaderRegistration(const TCHAR* type, FAssetLoader loader, const TCHAR* classPath = nullptr);
};

/**
 * Returns the loader that is registered for a type of asset. Null if the type needs none, because its assets have only reflected members.
 */
ENGINE_API FAssetLoader FindAssetLoader(const FString& type);
/**
 * Returns the class path that was registered together with the loader for this type of asset. Empty if `type` itself is the name of the
 * class.
 */
ENGINE_API FString FindAssetLoaderClass(const FString& type);

/**
 * Registers a native function under a name. Content files can use this name as the body of an event. Has to be a global object. If a name
 * is registered twice, the first function is used and an error is reported.
 *
 * `parameters` returns a struct whose members are the parameters of the event. Only needed for a new event, because an event that overrides
 * an inherited one has the same parameters.
 */
struct ENGINE_API FScriptBodyRegistration
{
	FScriptBodyRegistration(const TCHAR* name, FTypedScriptBody body, const UStruct* (*parameters)() = nullptr);
};
