#pragma once

#include "Blueprints/BlueprintHeader.h"
#include "Blueprints/BlueprintManifest.h"
#include "Blueprints/BlueprintRecord.h"
#include "Buildables/QPRuntimeBuildableInstanceData.h"
#include "Common/QPSaveInterface.h"
#include "Common/QPSubsystem.h"
#include "Templates/Function.h"
#include "Templates/SubclassOf.h"
#include "UObject/ScriptDelegates.h"
#include "QPBlueprintSubsystem.generated.h"

class AQPBlueprintProxy;
class AQPBuildable;
class AQPBuildableBlueprintDesigner;
class AQPBuildEffectActor;
class UQPBlueprintCategory;
class UQPBlueprintDescriptor;
class UQPBlueprintRemoteCallObject;
class UQPBlueprintSubCategory;
struct FItemAmount;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnBlueprintDescriptorUpdated, UQPBlueprintDescriptor*, blueprintDescriptor);

/** Shared build effect of everything that was placed with one blueprint */
USTRUCT()
struct FBlueprintBuildEffectData
{
	GENERATED_BODY()

	UPROPERTY()
	FTransform Transform;
	UPROPERTY()
	int32 ID = INDEX_NONE;
	/** Number of buildings that this computer has to receive before the build effect starts. 0 until the server has sent the number. */
	UPROPERTY()
	int32 NumBuildables = 0;
	/** Player who placed the blueprint */
	UPROPERTY()
	TWeakObjectPtr<APawn> Instigator;

	// Buildings that this computer has already received

	TArray<TWeakObjectPtr<AQPBuildable>> Buildables;
	TArray<FLightweightBuildableID> LightweightData;
	/** In seconds */
	float Age = 0;
};

/**
 * Stores the blueprints of the players, and places them. Also keeps a list of all blueprint designers.
 *
 * Each blueprint consists of two files in the session's folder and a descriptor object for menus. The server places blueprints from its own
 * files. Clients download copies. Names are not case-sensitive.
 */
UCLASS()
class VARNHOLT_API AQPBlueprintSubsystem : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPBlueprintSubsystem();
	static AQPBlueprintSubsystem* Get(const UWorld* world);
	UFUNCTION(BlueprintPure, meta = (DefaultToSelf = "worldContext"))
	static AQPBlueprintSubsystem* GetBlueprintSubsystem(const UObject* worldContext);
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Tick(float dt) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }
	void PreSaveGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	// Stored blueprints

	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static void GetBlueprintDescriptors(TArray<UQPBlueprintDescriptor*>& out_descriptors, UObject* worldContext);
	const TArray<TObjectPtr<UQPBlueprintDescriptor>>& GetAllBlueprintDescriptors() const { return mAllBlueprintDescriptors; }
	UFUNCTION(BlueprintPure)
	UQPBlueprintDescriptor* GetBlueprintDescriptorByName(const FString& name) const;
	/** Returns false for null and for deleted blueprints. */
	UFUNCTION(BlueprintPure)
	bool IsStored(const UQPBlueprintDescriptor* descriptor) const;
	/** Returns null if there is no readable file. */
	const FBlueprintHeader* GetHeaderByName(const FString& name) const { return mCachedHeaders.Find(name); }
	UFUNCTION(BlueprintPure)
	static bool AreNamesConsideredEqual(const FString& a, const FString& b) { return a == b; }
	/** Reads all files again, in case another program has changed them. */
	UFUNCTION(BlueprintCallable)
	void RefreshBlueprintsAndDescriptors();
	/** Deletes the blueprint for all players. On a client, sends the request to the server. */
	UFUNCTION(BlueprintCallable)
	bool DeleteBlueprintDescriptor(UQPBlueprintDescriptor* descriptor);
	/** Returns true if this client's copy differs from the server's file. The server's file is the one that is built. */
	UFUNCTION(BlueprintPure)
	bool IsBlueprintOutdated(const UQPBlueprintDescriptor* descriptor) const;
	/** Returns an empty string if this computer has no file of the blueprint. */
	FString GetBlueprintHash(const UQPBlueprintDescriptor* descriptor) const;
	/** Broadcast when a blueprint was added, changed or removed */
	UPROPERTY(BlueprintAssignable)
	FOnBlueprintDescriptorUpdated OnBlueprintDescriptorUpdated;
	/** Called after a player has changed the record of a blueprint with UQPBlueprintDescriptor::UpdateData. */
	void NotifyBlueprintDescriptorUpdated(UQPBlueprintDescriptor* descriptor);

	/** Selects the blueprint that the build gun places. Selects nothing if the descriptor is null or a recipe is not available. */
	UFUNCTION(BlueprintCallable)
	void SetActiveBlueprintHologramDescriptor(UQPBlueprintDescriptor* descriptor);
	UFUNCTION(BlueprintPure)
	UQPBlueprintDescriptor* GetActiveBlueprintDescriptor() const { return mActiveBlueprintDescriptor; }
	/** Returns true if the recipes of all buildings in the blueprint are available. */
	bool AreRecipeRequirementsMetForBlueprint(const FBlueprintHeader& header) const;

	// Menu categories (QPBlueprintCategories.cpp). Whenever another player changes the categories, new objects replace all
	// UQPBlueprintCategory objects.

	UFUNCTION(BlueprintPure)
	void GetAllBlueprintCategories(TArray<UQPBlueprintCategory*>& out_categories) const;
	UFUNCTION(BlueprintPure)
	TArray<UQPBlueprintDescriptor*> GetBlueprintsInMenuOrder() const;
	/** Replaces the categories and their contents, for all players. Menus show the categories in the order of the array. */
	UFUNCTION(BlueprintCallable)
	void SetBlueprintCategories(const TArray<UQPBlueprintCategory*>& categories);
	/** Call SetBlueprintCategories to send the category to the other players. */
	UFUNCTION(BlueprintCallable)
	UQPBlueprintCategory* CreateBlueprintCategory(const FText& name, int32 iconID, float menuPriority);
	UFUNCTION(BlueprintCallable)
	UQPBlueprintSubCategory* CreateBlueprintSubCategory(const FText& name, float menuPriority);
	UFUNCTION(BlueprintPure)
	UQPBlueprintCategory* FindCategoryWithNameAndPriority(const FString& name, float menuPriority) const;
	/** Both outputs are null if the blueprint is in no category. */
	UFUNCTION(BlueprintPure)
	void GetBlueprintCategoryAndSubCategoryForDescriptor(const UQPBlueprintDescriptor* descriptor,
		UQPBlueprintCategory*& out_category, UQPBlueprintSubCategory*& out_subCategory) const;
	/** If there is no such category or subcategory, the outputs stay unchanged. */
	UFUNCTION(BlueprintPure)
	void GetBlueprintCategoryAndSubCategoryByName(const FString& categoryName, const FString& subCategoryName,
		UQPBlueprintCategory*& out_category, UQPBlueprintSubCategory*& out_subCategory) const;
	/**
	 * Default category and subcategory, for all blueprints that players have not put into another category. Created if necessary, so never
	 * null.
	 */
	UFUNCTION(BlueprintCallable)
	UQPBlueprintCategory* GetCategoryForUndefined();
	UFUNCTION(BlueprintCallable)
	UQPBlueprintSubCategory* GetSubCategoryForUndefined();
	/** Server: applies the categories that a client has sent. */
	void SetCategoryRecords(TArray<FBlueprintCategoryRecord> records);

	void AddBlueprintDesigner(AQPBuildableBlueprintDesigner* designer) { mAllBlueprintDesigners.AddUnique(designer); }
	void RemoveBlueprintDesigner(AQPBuildableBlueprintDesigner* designer) { mAllBlueprintDesigners.Remove(designer); }
	/** Returns the designer that contains the location, or null. */
	UFUNCTION(BlueprintPure)
	AQPBuildableBlueprintDesigner* IsLocationInsideABlueprintDesigner(const FVector& location) const;
	/** Appends all designers within the distance. Collision queries do not find them, because their walls have no collision. */
	void FindDesignersNear(const FVector& location, double distance, TArray<AActor*>& inout_actors) const;
	bool IsAllowedInBlueprintDesigner(const UClass* buildClass) const;

	// Saving buildings as a blueprint on the server (QPBlueprintCapture.cpp)

	/**
	 * Writes the buildings to a blueprint file. Replaces a blueprint with the same name.
	 *
	 * The caller first clears the buildings' references to their designer and blueprint. Afterwards it calls StoreBlueprintDescriptor.
	 *
	 * @param origin   transform of the designer; placed blueprints are relative to it
	 * @return an invalid header if writing failed. Nothing has changed then.
	 */
	FBlueprintHeader WriteBlueprintToArchive(const FBlueprintRecord& record, const FTransform& origin,
		const TArray<AQPBuildable*>& buildables, const FIntVector& dimensions);
	/** Adds the descriptor of a blueprint that has just been written, or updates the existing one. */
	UQPBlueprintDescriptor* StoreBlueprintDescriptor(const FBlueprintRecord& record, const FBlueprintHeader& header);
	/** Includes the contents and customization of the buildings. */
	void CalculateBlueprintCost(const TArray<AQPBuildable*>& buildables, TArray<FItemAmount>& out_cost) const;

	// Placing a blueprint (QPBlueprintPlacement.cpp). Server only, except for previews

	/**
	 * Builds a stored blueprint. Returns false and changes nothing if its file cannot be read.
	 *
	 * @param buildables   receives the new buildings
	 * @param intoBlueprintWorld   true for previews: the buildings are spawned in a separate world, without BeginPlay. The next preview
	 * replaces them
	 * @param designer   designer in which the buildings will stand, or null
	 * @param instigator   player for whom the build effect plays, or null
	 * @param onSpawned   called for each building after its data was read and before its BeginPlay
	 * @param proxy   groups the new buildings, or null
	 */
	bool LoadStoredBlueprint(UQPBlueprintDescriptor* descriptor, const FTransform& transform, TArray<AQPBuildable*>& buildables,
		bool intoBlueprintWorld = false, AQPBuildableBlueprintDesigner* designer = nullptr, APawn* instigator = nullptr,
		const TFunction<void(AQPBuildable*)>& onSpawned = {}, AQPBlueprintProxy* proxy = nullptr);
	/** Buildings of the blueprint that was last loaded for a preview */
	const TArray<TObjectPtr<AQPBuildable>>& GetBlueprintWorldBuildables() const { return mBlueprintWorldBuildables; }

	// Build effect (QPBlueprintBuildEffects.cpp). New buildings are hidden until this computer has received the whole blueprint. Then the
	// effect starts.

	/** Server: returns a new build effect ID. The caller assigns it to all buildings of a blueprint before their BeginPlay. */
	int32 GetUniqueBlueprintBuildEffectID();
	/** Server: sends the data of the effect to all clients, after the buildings were spawned. */
	UFUNCTION(NetMulticast, Reliable)
	void Multicast_AddBlueprintBuildEffectData(const FBlueprintBuildEffectData& buildEffectData);
	void NotifyBuildableWithBlueprintBuildIDSet(AQPBuildable* buildable, int32 id);
	void NotifyRuntimeInstanceWithBlueprintBuildIDSet(int32 id, const FLightweightBuildableID& instance);

	// Files (QPBlueprintFiles.cpp)

	/**
	 * Returns false if remote players cannot save new blueprints, because the disk is nearly full or there are thousands of them. Always
	 * true for existing blueprints.
	 */
	bool HasRoomForGuests(const FString& name) const;
	/** Returns the folder of the current session's blueprints on this computer. */
	FString GetSessionBlueprintPath() const;
	UFUNCTION(BlueprintPure)
	static FString SanitizeBlueprintFileName(const FString& name);
	/** Looks up the recipes after reading. Returns false if the header is not valid. */
	static bool SerializeBlueprintHeader(FArchive& archive, FBlueprintHeader& header);
	static bool SerializeBlueprintConfig(FArchive& archive, FBlueprintRecord& record);
	/** Reads the contents of a ".qbp" file. Returns false for damaged data, and leaves out_data unchanged then. */
	static bool ReadBlueprint(const TArray<uint8>& bytes, FBlueprintSaveData& out_data);
	static TArray<uint8> WriteBlueprint(FBlueprintSaveData& data);
	/** Reads a file into mStoredBlueprintData. Returns false if the file is missing or damaged, and leaves the data unchanged then. */
	bool ReadBlueprintFromDisc(const FString& name);
	/** Returns the size of the blueprint that was written or read last, in bytes and without compression. */
	int64 GetStoredDataSize() const { return int64(mStoredBlueprintData.TOCBlob.Num()) + mStoredBlueprintData.DataBlob.Num(); }

	// Downloads to clients (QPBlueprintDownloads.cpp). Called by UQPBlueprintRemoteCallObject.

	/** Server: copies the next piece of a blueprint file, beginning at byte `offset`. Returns false if blueprint or offset are invalid. */
	bool GetFileData(const FString& fileName, int32 offset, TArray<uint8>& out_piece, bool& out_isLast);
	void ReceiveFileData(const TArray<uint8>& piece);
	void ReceiveFinalFileData(const TArray<uint8>& piece, const FBlueprintRecord& record);
	void ReceiveFileFailure(const FString& fileName);

protected:
	/** Effect that all buildings of a blueprint share. If null, AQPBuildEffectActor itself is used. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPBuildEffectActor> mDefaultBuildEffectActor;
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<AQPBuildable>> mBlacklistedDesignerBuildables;
	/** Buildings that can be placed with a blueprint even if their own recipes are not available yet */
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<AQPBuildable>> mIgnoreRecipeRequirements;
	/** Name of the default category, which contains all blueprints that players have not assigned to another one */
	UPROPERTY(EditDefaultsOnly)
	FText mUndefinedCategoryDefaultName;

private:
	UFUNCTION(NetMulticast, Reliable)
	void Multicast_BroadcastBlueprintRecordChanges(const TArray<FBlueprintRecord>& records);
	UFUNCTION(NetMulticast, Reliable)
	void Multicast_DeleteBlueprintDescriptor(const FString& blueprintName);
	UFUNCTION()
	void OnRep_BlueprintCategoryRecords();
	UFUNCTION()
	void OnRep_ServerManifest();
	UFUNCTION()
	void OnSessionNameChanged(FString newName);
	/** Updates categories and descriptors after the icons were loaded, so that menus show them. */
	UFUNCTION()
	void OnIconsAvailable();

	/** Loads the blueprints. On a client, waits until the other subsystems exist. */
	void Init();
	/** The caller adds the descriptor to a category, and then broadcasts OnBlueprintDescriptorUpdated. */
	UQPBlueprintDescriptor* CreateBlueprintDescriptor(const FBlueprintRecord& record, const FBlueprintHeader& header);
	/** Removes the blueprint from the lists on this computer only. */
	void RemoveBlueprintDescriptor(UQPBlueprintDescriptor* descriptor);
	void SendPendingRecords(float dt);
	/** Checks a few blueprints in each frame, so that the recipes of all are checked every two seconds. */
	void RefreshBlueprintRecipeRequirements(float dt);

	void CreateBlueprintCategoriesFromRecords();
	/**
	 * Lists each stored blueprint in exactly one subcategory, and removes deleted blueprints. Needed because menus can change the
	 * categories.
	 */
	void ListAllBlueprints();
	/** Returns the current version of a subcategory. Menus may hold an outdated object, because each change creates new ones. */
	UQPBlueprintSubCategory* FindPresentSubCategory(const UQPBlueprintSubCategory* subCategory);
	void RebuildCategoryRecordsFromDescriptors(TArray<FBlueprintCategoryRecord>& out_records) const;
	/** Server: updates the replicated records if the categories have changed. */
	void UpdateCategoryRecords();

	void CollectObjects(const TArray<AQPBuildable*>& buildables, TArray<UObject*>& out_objects) const;
	void CalculateBlueprintCustomizationCost(const TArray<AQPBuildable*>& buildables, TArray<FItemAmount>& out_cost) const;

	void CreateBlueprintWorld();
	void ClearBlueprintWorld();
	/**
	 * Creates all objects of mStoredBlueprintData with their properties. The actors have not begun play yet. Returns false, and creates
	 * nothing, if the list of objects is damaged or too long.
	 */
	bool MakeStoredObjects(
		UWorld* world, const FTransform& transform, AQPBuildableBlueprintDesigner* designer, TArray<UObject*>& out_objects);

	FBlueprintBuildEffectData& FindOrAddBuildEffect(int32 id);
	void StartBuildEffect(const FBlueprintBuildEffectData& data);
	void TickBuildEffects(float dt);

	static constexpr const TCHAR* FileExtension = TEXT(".qbp");
	/** Server: creates the folder of the switch QPBlueprintDir. Logs an error if that fails, because no blueprint can be saved then. */
	static void CreateNamedFolder();
	FString GetSessionBlueprintPath(bool isOfGuest) const;
	FString GetFilePath(const FString& name, const TCHAR* extension = FileExtension) const;
	/** Server: moves downloaded blueprints to the session's own folder. This computer may have been a client of the session before. */
	void TakeOverCopies() const;
	/** Reads the headers of all files in the folder, and updates the manifest (their names and hashes). */
	void EnumerateBlueprints();
	FBlueprintRecord ReadBlueprintConfig(const FString& name) const;
	bool WriteBlueprintToDisk(const FBlueprintRecord& record);
	/** Writes the file on a worker thread. */
	void WriteBlueprintConfigToDisk(const FBlueprintRecord& record) const;
	void DeleteBlueprintFiles(const FString& name);
	/** Waits until all config files are written. */
	static void FinishWriting();

	/**
	 * Client: if the downloaded blueprints take too much space, deletes those of other saved games. They are downloaded again when needed.
	 */
	void MakeRoomForCopies();
	/**
	 * Collects the blueprints that this client must download.
	 * @param withRecords   true to also request descriptions, icons and colors of blueprints that the client already has
	 */
	void GenerateClientServerManifestDiff(bool withRecords = false);
	void TickDownload(float dt);
	/** Returns true if this client has a copy of the server's file with the same hash. */
	bool IsCopied(const FBlueprintNameAndHash& original) const;
	/** Adds a received part to mFileTransferData. Returns false if it was not requested, or if the file is too large. */
	bool AcceptPiece(const TArray<uint8>& piece);
	void EndDownload();
	void RemoveRawDataForFile(const FString& fileName);
	/** Server: frees the memory of blueprint files that no client has requested lately. */
	void RemoveStaleRawData();

	// Stored blueprints

	UPROPERTY()
	TArray<TObjectPtr<UQPBlueprintDescriptor>> mAllBlueprintDescriptors;
	/** Makes searches fast if there are thousands of blueprints. */
	TMap<FString, UQPBlueprintDescriptor*> mDescriptorsByName;
	UPROPERTY()
	TMap<FString, FBlueprintHeader> mCachedHeaders;
	UPROPERTY()
	TObjectPtr<UQPBlueprintDescriptor> mActiveBlueprintDescriptor;
	UPROPERTY()
	TArray<TObjectPtr<UQPBlueprintCategory>> mAllBlueprintCategories;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_BlueprintCategoryRecords)
	TArray<FBlueprintCategoryRecord> mBlueprintCategoryRecords;
	UPROPERTY()
	TArray<TObjectPtr<AQPBuildableBlueprintDesigner>> mAllBlueprintDesigners;
	/** Latest record of each blueprint that has changed since the last message */
	TArray<FBlueprintRecord> mBlueprintRecordsPendingNetSend;
	float mTimeToNextRecordSend = 1;
	/** Number of recipe checks that are due. Increases a little in each frame, so it is usually not a whole number. */
	float mNumDueRecipeChecks = 0;
	/** Index of the blueprint that was checked last. The next check is for the one after it. */
	int32 mNextRecipeCheck = 0;
	bool mHasInitialized = false;
	bool mRecordDataIsDirty = false;

	// Placing blueprints and showing previews of them

	/** Blueprint that was written or read last */
	UPROPERTY()
	FBlueprintSaveData mStoredBlueprintData;
	/** Hash of the file from which mStoredBlueprintData was read. Empty if the data was written. */
	FString mStoredHash;
	/** Hashes of files that are damaged. They are not read again, because players could stop the server by trying again and again. */
	TSet<FString> mDamagedHashes;
	/** Separate world in which the buildings of a blueprint are created, so that previews can copy their meshes */
	UPROPERTY()
	TObjectPtr<UWorld> mBlueprintWorld;
	UPROPERTY()
	TArray<TObjectPtr<AQPBuildable>> mBlueprintWorldBuildables;
	TArray<FBlueprintBuildEffectData> mPendingBlueprintBuildEffects;
	int32 mBlueprintBuildEffectID = 0;

	// Files

	/** Identifier of the saved game, because session names are not unique. Clients use it as folder name for downloaded blueprints. */
	UPROPERTY(Replicated)
	FString mHostID;
	/** Folder of this session's blueprints. On the server, it changes when the session is renamed. */
	FString mSessionPath;
	UPROPERTY(ReplicatedUsing = OnRep_ServerManifest)
	FBlueprintManifest mServerManifest;
	FBlueprintManifest mClientManifest;
	TArray<FBlueprintNameAndHash> mMissingClientBlueprints;
	FBlueprintNameAndHash mPendingFileTransfer;
	/** Received bytes of the blueprint in mPendingFileTransfer */
	TArray<uint8> mFileTransferData;
	bool mHasActiveFileTransfer = false;
	bool mClientAwaitingResponse = false;
	float mTimeToNextRequest = 0;
	/** Total size of the blueprint files that this client has downloaded for the current saved game, in bytes */
	int64 mNumCopiedBytes = 0;
	TArray<FFileNameToRawFileData> mServerRawFileData;
};
