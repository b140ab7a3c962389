#pragma once

#include "Content/ContentCatalog.h"
#include "UObject/SoftObjectPath.h"

class UBlueprintGeneratedClass;
class UPackage;

/**
 * Loads declared content into memory. Game thread only.
 *
 * Classes and assets are created first and get their values later, so that they can refer to each other. Loaded content stays in memory
 * until UnloadPackage is called.
 */
class FContentLoader
{
public:
	/**
	 * Returns null if the package does not exist. While other content is being loaded, values may still be missing, and PostLoad may run
	 * later.
	 */
	static UPackage* LoadPackage(FName name);
	/** Returns the object at this path, and loads it if necessary. While content is being loaded, its values may still be missing. */
	static UObject* LoadReference(const FSoftObjectPath& path);
	static void UnloadPackage(FName name);
	/** Explains why there is no class at a path. If `wantsClass` is false, explains why there is no asset. */
	static FString ExplainMissing(const FSoftObjectPath& path, bool wantsClass);

	static void ApplyDefaults(const FContentDeclaration& declaration, UBlueprintGeneratedClass* type, UObject* defaults);

private:
	struct FLoaded
	{
		const FContentDeclaration* Declaration = nullptr;
		UPackage* Package = nullptr;
		UObject* Asset = nullptr;
		bool bFilled = false;
		bool bPostLoaded = false;
	};

	static int32 Link(const FContentDeclaration& declaration);
	static UObject* LinkClass(const FContentDeclaration& declaration, UPackage* package, FContentErrors& errors);
	static void AddEvent(UClass* type, const FContentValue& event, FContentErrors& errors);
	/** Adds a function to a new class. Reports an error if the parameters of its C++ body differ from the declaration. */
	static void AddFunction(UClass* type, const FContentDeclaration::FFunction& function, const FContentValue& where,
		const TCHAR* bodyName, FContentErrors& errors);
	static UObject* LinkAsset(const FContentDeclaration& declaration, UPackage* package, FContentErrors& errors);
	/** Returns the index of the asset in Loaded, or INDEX_NONE. Loaded contains only assets whose loading has not finished yet. */
	static int32 FindLoaded(const UObject* asset);
	/** Sets the declared values of Loaded[index]. The values of its parent classes are set first. */
	static void Fill(int32 index);
	static void FillComponents(const FContentDeclaration& declaration, UBlueprintGeneratedClass* type, FContentErrors& errors);
	static void AddNode(UBlueprintGeneratedClass* type, const FContentValue& component, UObject* values, FContentErrors& errors);
	/** Calls PostLoad for the objects of Loaded[index]. If this is a class, its parent classes come first. */
	static void PostLoad(int32 index);
	static void Finish();

	/** Content that is being loaded, in the order in which it was created. Empty while nothing is being loaded. */
	static TArray<FLoaded> Loaded;
	/** Classes whose parent classes are being loaded. Used to report a class that is derived from itself. */
	static TArray<const FContentDeclaration*> Descending;
	static int32 Depth;
};
