#pragma once

#include "Common/QPSaveInterface.h"
#include "Common/QPSubsystem.h"
#include "Interface/PersistentGlobalIconId.h"
#include "Interface/QPIconLibrary.h"
#include "QPIconDatabaseSubsystem.generated.h"

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FQPOnIconDatabaseAvailable);

/**
 * Assigns an ID to each icon of all libraries. The ID is the same on server and clients, and in all saves of the world.
 *
 * The ID is the index of the library in mGlobalIconLibraries × 65,536 + the icon's ID inside the library. 0 means no icon. The list of
 * libraries is saved. A library that is missing keeps its index, so that its icons appear again when the library is back.
 */
UCLASS()
class VARNHOLT_API AQPIconDatabaseSubsystem : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPIconDatabaseSubsystem();

	// Both functions return null until the subsystem exists.

	static AQPIconDatabaseSubsystem* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPIconDatabaseSubsystem* Get(const UObject* worldContext);

	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	/** Called on the server before a save is loaded. */
	void Init();
	/** False on clients until the list of icon libraries has been replicated. */
	UFUNCTION(BlueprintPure)
	bool IsInitialized() const { return mIsInitialized; }
	/** Called once, when the icons are available. */
	UPROPERTY(BlueprintAssignable)
	FQPOnIconDatabaseAvailable mOnDatabaseAvailable;

	const TArray<FIconData>& GetAllIconData() const { return mAllIconData; }
	/** Appends all icons, including hidden ones. */
	UFUNCTION(BlueprintCallable)
	void GetIconData(TArray<FIconData>& out_iconData) const { out_iconData.Append(mAllIconData); }
	/** Returns false and leaves out_iconData unchanged if the ID is unknown. */
	UFUNCTION(BlueprintPure)
	bool GetIconDataForIconID(int32 iconID, FIconData& out_iconData) const;
	/** Loads and returns the icon's texture or sign material. */
	UFUNCTION(BlueprintPure)
	UObject* GetIconTextureFromIconID(int32 iconID) const;
	/** Returns 0 if no icon has this texture. */
	UFUNCTION(BlueprintPure)
	int32 GetIconIDForTexture(UObject* texture) const;
	/** Appends the icons of this type. */
	UFUNCTION(BlueprintPure)
	void GetAllIconDataForType(EIconType iconType, bool includeHidden, TArray<FIconData>& out_iconData) const;

	// Conversion between icon IDs of this world and FPersistentGlobalIconId, which is valid in all worlds. Unknown icons become "no icon".

	UFUNCTION(BlueprintPure)
	FPersistentGlobalIconId ResolveLocalIconId(int32 iconID) const;
	UFUNCTION(BlueprintPure)
	int32 ResolvePersistentGlobalIconId(const FPersistentGlobalIconId& iconID) const;

protected:
	UPROPERTY(EditDefaultsOnly)
	TSoftObjectPtr<UQPIconLibrary> mDefaultIconLibrary;

private:
	/** Appends all libraries that are not in mGlobalIconLibraries yet. */
	void ScanForIconLibraries();
	void BuildGlobalIconData();
	void TryInitializeDatabase();
	UFUNCTION()
	void OnRep_GlobalIconLibraries() { TryInitializeDatabase(); }

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_GlobalIconLibraries)
	TArray<TSoftObjectPtr<UQPIconLibrary>> mGlobalIconLibraries;
	UPROPERTY(Transient)
	TArray<FIconData> mAllIconData;
	/** Indices in mAllIconData by icon ID. */
	TMap<int32, int32> mIconIdToIconDataMap;
	TMap<FSoftObjectPath, int32> mTextureToIconIdMap;
	TMap<EIconType, TArray<int32>> mIconTypeToIconIdsMap;
	bool mIsInitialized = false;
};
