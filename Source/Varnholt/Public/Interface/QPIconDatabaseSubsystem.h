#pragma once

#include "Framework/QPSubsystem.h"
#include "Interface/PersistentGlobalIconId.h"
#include "Interface/QPIconLibrary.h"
#include "Saving/QPSaveInterface.h"
#include "QPIconDatabaseSubsystem.generated.h"

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FQPOnIconDatabaseAvailable);

/**
 * Knows the icons of all libraries, and gives each a number that is the same on all machines and in all saves of the world.
 *
 * That number is the library's place in the list here × 65,536 + the icon's number in the library; 0 stands for none. The list is saved,
 * and libraries that are missing keep their places: their icons are back as soon as they are.
 */
UCLASS()
class VARNHOLT_API AQPIconDatabaseSubsystem : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPIconDatabaseSubsystem();

	// Null until it is there.

	static AQPIconDatabaseSubsystem* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPIconDatabaseSubsystem* Get(const UObject* worldContext);

	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	/** Server, before a save is loaded. */
	void Init();
	/** On clients, the libraries arrive a little after the world. */
	UFUNCTION(BlueprintPure)
	bool IsInitialized() const { return mIsInitialized; }
	/** Once. */
	UPROPERTY(BlueprintAssignable)
	FQPOnIconDatabaseAvailable mOnDatabaseAvailable;

	const TArray<FIconData>& GetAllIconData() const { return mAllIconData; }
	/** Appends all of them, hidden ones too. */
	UFUNCTION(BlueprintCallable)
	void GetIconData(TArray<FIconData>& out_iconData) const { out_iconData.Append(mAllIconData); }
	/** False, and nothing changed, for an unknown number. */
	UFUNCTION(BlueprintPure)
	bool GetIconDataForIconID(int32 iconID, FIconData& out_iconData) const;
	/** A texture, or the material of a sign. Loads it. */
	UFUNCTION(BlueprintPure)
	UObject* GetIconTextureFromIconID(int32 iconID) const;
	/** 0 for none. */
	UFUNCTION(BlueprintPure)
	int32 GetIconIDForTexture(UObject* texture) const;
	/** Appends. */
	UFUNCTION(BlueprintPure)
	void GetAllIconDataForType(EIconType iconType, bool includeHidden, TArray<FIconData>& out_iconData) const;

	// For what leaves the world, and what comes into it. Without such a library: none.

	UFUNCTION(BlueprintPure)
	FPersistentGlobalIconId ResolveLocalIconId(int32 iconID) const;
	UFUNCTION(BlueprintPure)
	int32 ResolvePersistentGlobalIconId(const FPersistentGlobalIconId& iconID) const;

protected:
	UPROPERTY(EditDefaultsOnly)
	TSoftObjectPtr<UQPIconLibrary> mDefaultIconLibrary;

private:
	/** Puts those that are not in the list at its end. */
	void ScanForIconLibraries();
	void BuildGlobalIconData();
	void TryInitializeDatabase();
	UFUNCTION()
	void OnRep_GlobalIconLibraries() { TryInitializeDatabase(); }

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_GlobalIconLibraries)
	TArray<TSoftObjectPtr<UQPIconLibrary>> mGlobalIconLibraries;
	UPROPERTY(Transient)
	TArray<FIconData> mAllIconData;
	/** Their places in the list above. */
	TMap<int32, int32> mIconIdToIconDataMap;
	TMap<FSoftObjectPath, int32> mTextureToIconIdMap;
	TMap<EIconType, TArray<int32>> mIconTypeToIconIdsMap;
	bool mIsInitialized = false;
};
