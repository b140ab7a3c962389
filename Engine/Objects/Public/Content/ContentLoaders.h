#pragma once

#include "Content/ContentValue.h"
#include "Content/ScriptBody.h"
#include "UObject/Class.h"

class UPackage;

/** The class that a content file names, in any of the ways it may; loaded if need be. Null when there is none: see `errors`. */
ENGINE_API UClass* FindContentClass(const FContentValue& name, FContentErrors& errors);

/** The same for an asset of some class. */
ENGINE_API UObject* FindContentAsset(const FContentValue& name, const UClass* type, FContentErrors& errors);

/** Tells of members that a form of its own does not know: nobody would read them. */
ENGINE_API void CheckContentWords(const FContentValue& value, std::initializer_list<const TCHAR*> words, FContentErrors& errors);

/**
 * Makes an asset that is more than the reflected members of its class: a table, a curve, a map.
 *
 * `body` is the whole entry of the content file. Null when nothing could be made; why is in `errors`.
 */
using FAssetLoader = UObject* (*)(UPackage* package, FName name, const FContentValue& body, FContentErrors& errors);

/**
 * A global object of this type makes a loader known for entries with that "type".
 *
 * `classPath` is for types that are not called like the class of what they make: by that others look for them.
 */
struct ENGINE_API FAssetLoaderRegistration
{
	FAssetLoaderRegistration(const TCHAR* type, FAssetLoader loader, const TCHAR* classPath = nullptr);
};

/** Null for types whose assets are nothing but members. */
ENGINE_API FAssetLoader FindAssetLoader(const FString& type);
/** Empty for types that are called like their class. */
ENGINE_API FString FindAssetLoaderClass(const FString& type);

/**
 * A global object of this type gives an event body a name, by which content files can call for it. Of two by one name the first
 * holds, and the other is told.
 *
 * `parameters` is for bodies of functions that no parent declares: a struct or function laid out like their parameters.
 */
struct ENGINE_API FScriptBodyRegistration
{
	FScriptBodyRegistration(const TCHAR* name, FTypedScriptBody body, const UStruct* (*parameters)() = nullptr);
};
