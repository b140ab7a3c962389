#pragma once

#include "UObject/Interface.h"
#include "QPSaveInterface.generated.h"

UINTERFACE(Blueprintable)
class VARNHOLT_API UQPSaveInterface : public UInterface
{
	GENERATED_BODY()
};

/**
 * Interface of all objects that are saved. A save contains their members marked with SaveGame. The functions below are called before and
 * after an object is saved or loaded.
 */
class VARNHOLT_API IQPSaveInterface
{
	GENERATED_BODY()
public:
	/** Returns true if loading has to move the actor to its saved transform. Not needed for actors that loading spawns. */
	UFUNCTION(BlueprintNativeEvent)
	bool NeedTransform();
	virtual bool NeedTransform_Implementation() { return false; }

	/** Returns true if the object is saved. If false, objects to which only this object refers are not saved either. */
	UFUNCTION(BlueprintNativeEvent)
	bool ShouldSave() const;
	virtual bool ShouldSave_Implementation() const { return false; }

	/** Not called, because the save system finds referenced objects by itself. Kept for classes that override it. */
	UFUNCTION(BlueprintNativeEvent)
	void GatherDependencies(TArray<UObject*>& out_dependentObjects);
	virtual void GatherDependencies_Implementation(TArray<UObject*>& out_dependentObjects) {}

	/** Called after all objects of the save were read. */
	UFUNCTION(BlueprintNativeEvent)
	void PostLoadGame(int32 saveVersion, int32 gameVersion);
	virtual void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) {}

	/** Called before this object is read. */
	UFUNCTION(BlueprintNativeEvent)
	void PreLoadGame(int32 saveVersion, int32 gameVersion);
	virtual void PreLoadGame_Implementation(int32 saveVersion, int32 gameVersion) {}

	/** Called after this object was written. */
	UFUNCTION(BlueprintNativeEvent)
	void PostSaveGame(int32 saveVersion, int32 gameVersion);
	virtual void PostSaveGame_Implementation(int32 saveVersion, int32 gameVersion) {}

	/** Called before this object is written. */
	UFUNCTION(BlueprintNativeEvent)
	void PreSaveGame(int32 saveVersion, int32 gameVersion);
	virtual void PreSaveGame_Implementation(int32 saveVersion, int32 gameVersion) {}
};
