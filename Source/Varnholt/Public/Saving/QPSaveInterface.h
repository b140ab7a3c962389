#pragma once

#include "UObject/Interface.h"
#include "QPSaveInterface.generated.h"

UINTERFACE(Blueprintable)
class VARNHOLT_API UQPSaveInterface : public UInterface
{
	GENERATED_BODY()
};

/** Whatever has a place in save games. The members marked SaveGame are written; these hooks stand around it. */
class VARNHOLT_API IQPSaveInterface
{
	GENERATED_BODY()
public:
	/** The place of an actor is saved too, and it is spawned there again. */
	UFUNCTION(BlueprintNativeEvent)
	bool NeedTransform();
	virtual bool NeedTransform_Implementation() { return false; }

	/** False: neither this object nor what only it refers to is saved. */
	UFUNCTION(BlueprintNativeEvent)
	bool ShouldSave() const;
	virtual bool ShouldSave_Implementation() const { return false; }

	/** Never called: a save finds by itself what an object refers to. */
	UFUNCTION(BlueprintNativeEvent)
	void GatherDependencies(TArray<UObject*>& out_dependentObjects);
	virtual void GatherDependencies_Implementation(TArray<UObject*>& out_dependentObjects) {}

	/** All objects of the save are read and stand. */
	UFUNCTION(BlueprintNativeEvent)
	void PostLoadGame(int32 saveVersion, int32 gameVersion);
	virtual void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) {}

	/** This object is about to be read. */
	UFUNCTION(BlueprintNativeEvent)
	void PreLoadGame(int32 saveVersion, int32 gameVersion);
	virtual void PreLoadGame_Implementation(int32 saveVersion, int32 gameVersion) {}

	/** This object was written. */
	UFUNCTION(BlueprintNativeEvent)
	void PostSaveGame(int32 saveVersion, int32 gameVersion);
	virtual void PostSaveGame_Implementation(int32 saveVersion, int32 gameVersion) {}

	/** This object is about to be written. */
	UFUNCTION(BlueprintNativeEvent)
	void PreSaveGame(int32 saveVersion, int32 gameVersion);
	virtual void PreSaveGame_Implementation(int32 saveVersion, int32 gameVersion) {}
};
