#pragma once

#include "Blueprints/BlueprintHeader.h"
#include "Blueprints/BlueprintManifest.h"
#include "Blueprints/BlueprintRecord.h"
#include "Buildables/QPRuntimeBuildableInstanceData.h"
#include "Framework/QPSubsystem.h"
#include "Saving/QPSaveInterface.h"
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

/** The common effect of all that was placed with one blueprint. */
USTRUCT()
struct FBlueprintBuildEffectData
{
	GENERATED_BODY()

	UPROPERTY()
	FTransform Transform;
	UPROPERTY()
	int32 ID = INDEX_NONE;
	/** How many will come; 0 until the server has told. */
	UPROPERTY()
	int32 NumBuildables = 0;
	/** Who placed it. */
	UPROPERTY()
	TWeakObjectPtr<APawn> Instigator;

	// Those that are there on this machine.

	TArray<TWeakObjectPtr<AQPBuildable>> Buildables;
	TArray<FLightweightBuildableID> LightweightData;
	/** Seconds since the first of them, or the server's word. */
	float Age = 0;
};

/**
 * Keeps the blueprints that players drew, and builds them. Knows the rooms in which they are drawn.
 *
 * Each is a pair of files in the session's folder, and an object for menus. The server's files are the game's; a guest has copies of
 * them in a folder apart from their own. Names are compared without regard to case.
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

	// What there is.

	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static void GetBlueprintDescriptors(TArray<UQPBlueprintDescriptor*>& out_descriptors, UObject* worldContext);
	const TArray<TObjectPtr<UQPBlueprintDescriptor>>& GetAllBlueprintDescriptors() const { return mAllBlueprintDescriptors; }
	UFUNCTION(BlueprintPure)
	UQPBlueprintDescriptor* GetBlueprintDescriptorByName(const FString& name) const;
	/** False for null, and once it was deleted. */
	UFUNCTION(BlueprintPure)
	bool IsStored(const UQPBlueprintDescriptor* descriptor) const;
	/** What its file says. Null while there is none that can be read. */
	const FBlueprintHeader* GetHeaderByName(const FString& name) const { return mCachedHeaders.Find(name); }
	UFUNCTION(BlueprintPure)
	static bool AreNamesConsideredEqual(const FString& a, const FString& b) { return a == b; }
	/** Looks at all files anew: somebody else may have changed them. */
	UFUNCTION(BlueprintCallable)
	void RefreshBlueprintsAndDescriptors();
	/** For everybody. On a client the server does it. */
	UFUNCTION(BlueprintCallable)
	bool DeleteBlueprintDescriptor(UQPBlueprintDescriptor* descriptor);
	/** Whether this guest's copy of its file is older than the server's, which is the one that gets built. */
	UFUNCTION(BlueprintPure)
	bool IsBlueprintOutdated(const UQPBlueprintDescriptor* descriptor) const;
	/** Differs from drawing to drawing; empty without a file on this machine. */
	FString GetBlueprintHash(const UQPBlueprintDescriptor* descriptor) const;
	/** A blueprint came or changed. */
	UPROPERTY(BlueprintAssignable)
	FOnBlueprintDescriptorUpdated OnBlueprintDescriptorUpdated;
	/** The player has changed how it looks: see UQPBlueprintDescriptor::UpdateData. */
	void NotifyBlueprintDescriptorUpdated(UQPBlueprintDescriptor* descriptor);

	/** The one that the build gun places; null for none. Refused while the players cannot build all of it. */
	UFUNCTION(BlueprintCallable)
	void SetActiveBlueprintHologramDescriptor(UQPBlueprintDescriptor* descriptor);
	UFUNCTION(BlueprintPure)
	UQPBlueprintDescriptor* GetActiveBlueprintDescriptor() const { return mActiveBlueprintDescriptor; }
	/** Whether the players know how to build all that is in it. */
	bool AreRecipeRequirementsMetForBlueprint(const FBlueprintHeader& header) const;

	// Where menus list them (QPBlueprintCategories.cpp). The objects are made anew with each change that comes from somebody else.

	UFUNCTION(BlueprintPure)
	void GetAllBlueprintCategories(TArray<UQPBlueprintCategory*>& out_categories) const;
	/** All blueprints as menus list them. */
	UFUNCTION(BlueprintPure)
	TArray<UQPBlueprintDescriptor*> GetBlueprintsInMenuOrder() const;
	/** In that order from now on, with all that is in them, for everybody. */
	UFUNCTION(BlueprintCallable)
	void SetBlueprintCategories(const TArray<UQPBlueprintCategory*>& categories);
	/** A new one behind the others. Tell everybody with SetBlueprintCategories. */
	UFUNCTION(BlueprintCallable)
	UQPBlueprintCategory* CreateBlueprintCategory(const FText& name, int32 iconID, float menuPriority);
	UFUNCTION(BlueprintCallable)
	UQPBlueprintSubCategory* CreateBlueprintSubCategory(const FText& name, float menuPriority);
	UFUNCTION(BlueprintPure)
	UQPBlueprintCategory* FindCategoryWithNameAndPriority(const FString& name, float menuPriority) const;
	/** Both null for one that is not listed. */
	UFUNCTION(BlueprintPure)
	void GetBlueprintCategoryAndSubCategoryForDescriptor(const UQPBlueprintDescriptor* descriptor,
		UQPBlueprintCategory*& out_category, UQPBlueprintSubCategory*& out_subCategory) const;
	/** Untouched when there is none of these names. */
	UFUNCTION(BlueprintPure)
	void GetBlueprintCategoryAndSubCategoryByName(const FString& categoryName, const FString& subCategoryName,
		UQPBlueprintCategory*& out_category, UQPBlueprintSubCategory*& out_subCategory) const;
	/** Where what has no place is listed. Never null. */
	UFUNCTION(BlueprintCallable)
	UQPBlueprintCategory* GetCategoryForUndefined();
	UFUNCTION(BlueprintCallable)
	UQPBlueprintSubCategory* GetSubCategoryForUndefined();
	/** Server: what a player sent. */
	void SetCategoryRecords(TArray<FBlueprintCategoryRecord> records);

	// The rooms in which they are drawn.

	void AddBlueprintDesigner(AQPBuildableBlueprintDesigner* designer) { mAllBlueprintDesigners.AddUnique(designer); }
	void RemoveBlueprintDesigner(AQPBuildableBlueprintDesigner* designer) { mAllBlueprintDesigners.Remove(designer); }
	/** The one that contains the place, or null. */
	UFUNCTION(BlueprintPure)
	AQPBuildableBlueprintDesigner* IsLocationInsideABlueprintDesigner(const FVector& location) const;
	/** Adds those that reach so near: their walls are nothing that one could run into. */
	void FindDesignersNear(const FVector& location, double distance, TArray<AActor*>& inout_actors) const;
	/** Whether a building of that class may stand in one. */
	bool IsAllowedInBlueprintDesigner(const UClass* buildClass) const;

	// Drawing (QPBlueprintCapture.cpp). Server.

	/**
	 * Stores buildings, with all that belongs to them, over a blueprint of the same name. They are written as they stand: whoever
	 * calls takes off them what concerns only the originals. The header is invalid when that failed, and then nothing has changed.
	 * Follow it up with StoreBlueprintDescriptor.
	 *
	 * @param origin   of the room; the blueprint is placed by it
	 */
	FBlueprintHeader WriteBlueprintToArchive(const FBlueprintRecord& record, const FTransform& origin,
		const TArray<AQPBuildable*>& buildables, const FIntVector& dimensions);
	/** Lists a blueprint that has just been written, or brings the one of that name up to date. */
	UQPBlueprintDescriptor* StoreBlueprintDescriptor(const FBlueprintRecord& record, const FBlueprintHeader& header);
	/** What it takes to build them, with their colours and contents. */
	void CalculateBlueprintCost(const TArray<AQPBuildable*>& buildables, TArray<FItemAmount>& out_cost) const;

	// Placing (QPBlueprintPlacement.cpp). Server, apart from previews.

	/**
	 * Builds a blueprint. False when its file cannot be read, and then nothing has happened.
	 *
	 * @param buildables   get those that were built
	 * @param intoBlueprintWorld   for a preview: they stand in a world of their own, never begin play, and go with the next one
	 * @param designer   the room in which they will stand, or null
	 * @param instigator   for whom they appear, or null
	 * @param onSpawned   hears of each once its data are read, before it begins play
	 * @param proxy   holds them together from then on, or null
	 */
	bool LoadStoredBlueprint(UQPBlueprintDescriptor* descriptor, const FTransform& transform, TArray<AQPBuildable*>& buildables,
		bool intoBlueprintWorld = false, AQPBuildableBlueprintDesigner* designer = nullptr, APawn* instigator = nullptr,
		const TFunction<void(AQPBuildable*)>& onSpawned = {}, AQPBlueprintProxy* proxy = nullptr);
	/** Those of the preview that was loaded last. */
	const TArray<TObjectPtr<AQPBuildable>>& GetBlueprintWorldBuildables() const { return mBlueprintWorldBuildables; }

	// How it appears (QPBlueprintBuildEffects.cpp). Its buildings hide as they arrive, and take shape once all are there.

	/** Server: for all that is about to be placed together. Buildings get it before they begin to play. */
	int32 GetUniqueBlueprintBuildEffectID();
	/** Server: after that, for everybody. */
	UFUNCTION(NetMulticast, Reliable)
	void Multicast_AddBlueprintBuildEffectData(const FBlueprintBuildEffectData& buildEffectData);
	void NotifyBuildableWithBlueprintBuildIDSet(AQPBuildable* buildable, int32 id);
	void NotifyRuntimeInstanceWithBlueprintBuildIDSet(int32 id, const FLightweightBuildableID& instance);

	// Files (QPBlueprintFiles.cpp).

	/** Guests can store new ones all day. On a disk that is nearly full, saves need the rest. */
	bool HasRoomForGuests(const FString& name) const;
	/** Where this machine keeps those of the present game. */
	FString GetSessionBlueprintPath() const;
	UFUNCTION(BlueprintPure)
	static FString SanitizeBlueprintFileName(const FString& name);
	/** Both directions; when reading, the recipes are looked up as well. False for what is no header. */
	static bool SerializeBlueprintHeader(FArchive& archive, FBlueprintHeader& header);
	static bool SerializeBlueprintConfig(FArchive& archive, FBlueprintRecord& record);
	/** The bytes of a ".qbp" file. False, and nothing read, for damaged ones. */
	static bool ReadBlueprint(const TArray<uint8>& bytes, FBlueprintSaveData& out_data);
	static TArray<uint8> WriteBlueprint(FBlueprintSaveData& data);
	/** Into the stored data. False, and these as they were, for what is missing or damaged. */
	bool ReadBlueprintFromDisc(const FString& name);

	// A guest's copies (QPBlueprintDownloads.cpp). Called by UQPBlueprintRemoteCallObject.

	/** Server: a piece of a file. False when there is no such blueprint, or nothing at that place. */
	bool GetFileData(const FString& fileName, int32 offset, TArray<uint8>& out_piece, bool& out_isLast);
	void ReceiveFileData(const TArray<uint8>& piece);
	void ReceiveFinalFileData(const TArray<uint8>& piece, const FBlueprintRecord& record);
	void ReceiveFileFailure(const FString& fileName);

protected:
	/** Null for the one of single buildings. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPBuildEffectActor> mDefaultBuildEffectActor;
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<AQPBuildable>> mBlacklistedDesignerBuildables;
	/** May be placed with a blueprint before anybody can build them alone. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<AQPBuildable>> mIgnoreRecipeRequirements;
	/** Where what has no place is listed. */
	UPROPERTY(EditDefaultsOnly)
	FText mUndefinedCategoryDefaultName;

private:
	/** Server: to all guests. */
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
	/** Who shows some has to show them anew. */
	UFUNCTION()
	void OnIconsAvailable();

	/** A client waits until the other services are there. */
	void Init();
	UQPBlueprintDescriptor* CreateBlueprintDescriptor(const FBlueprintRecord& record, const FBlueprintHeader& header);
	/** From this machine's lists only. */
	void RemoveBlueprintDescriptor(UQPBlueprintDescriptor* descriptor);
	void SendPendingRecords(float dt);
	/** Each blueprint has its turn every two seconds. */
	void RefreshBlueprintRecipeRequirements(float dt);

	void CreateBlueprintCategoriesFromRecords();
	/** Whatever menus did with their objects: each blueprint that there is stands somewhere, and no other. */
	void ListAllBlueprints();
	/** The present object for one that a menu has kept. */
	UQPBlueprintSubCategory* FindPresentSubCategory(const UQPBlueprintSubCategory* subCategory);
	void RebuildCategoryRecordsFromDescriptors(TArray<FBlueprintCategoryRecord>& out_records) const;
	/** Server: once the menus differ from what is saved and sent. */
	void UpdateCategoryRecords();

	void CollectObjects(const TArray<AQPBuildable*>& buildables, TArray<UObject*>& out_objects) const;
	void CalculateBlueprintCustomizationCost(const TArray<AQPBuildable*>& buildables, TArray<FItemAmount>& out_cost) const;

	void CreateBlueprintWorld();
	void ClearBlueprintWorld();
	/** All objects of the stored data, with their values. Actors have not begun play. */
	TArray<UObject*> MakeStoredObjects(UWorld* world, const FTransform& transform, AQPBuildableBlueprintDesigner* designer);

	FBlueprintBuildEffectData& FindOrAddBuildEffect(int32 id);
	void StartBuildEffect(const FBlueprintBuildEffectData& data);
	void TickBuildEffects(float dt);

	static constexpr const TCHAR* FileExtension = TEXT(".qbp");
	FString GetSessionBlueprintPath(bool isOfGuest) const;
	FString GetFilePath(const FString& name, const TCHAR* extension = FileExtension) const;
	/**
	 * Server: friends take turns in hosting a game, and whoever was a guest the last time has copies of what was drawn then. They are
	 * known by the game's identifier, which only those who have played it could have given to others.
	 */
	void TakeOverCopies() const;
	/** All headers of the folder, and what its files hold. */
	void EnumerateBlueprints();
	FBlueprintRecord ReadBlueprintConfig(const FString& name) const;
	bool WriteBlueprintToDisk(const FBlueprintRecord& record);
	/** In the background. */
	void WriteBlueprintConfigToDisk(const FBlueprintRecord& record) const;
	void DeleteBlueprintFiles(const FString& name);
	/** What is still on its way to the disk. */
	static void FinishWriting();

	/** Copies from other games go when there are too many: they come again. */
	void MakeRoomForCopies();
	/** What this guest lacks. Those that are there may look otherwise by now: the first time, the server is asked for all records. */
	void GenerateClientServerManifestDiff(bool withRecords = false);
	void TickDownload(float dt);
	/** Whether this guest has it just so. */
	bool IsCopied(const FBlueprintNameAndHash& original) const;
	/** False, and the copying ends, for what nobody asked for, and for too much. */
	bool AcceptPiece(const TArray<uint8>& piece);
	void EndDownload();
	void RemoveRawDataForFile(const FString& fileName);
	/** Of those that nobody has asked for lately. */
	void RemoveStaleRawData();

	// What there is.

	UPROPERTY()
	TArray<TObjectPtr<UQPBlueprintDescriptor>> mAllBlueprintDescriptors;
	/** The same, to look one up among thousands. */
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
	/** The last of each blueprint that has changed since the last message. */
	TArray<FBlueprintRecord> mBlueprintRecordsPendingNetSend;
	float mTimeToNextRecordSend = 1;
	/** How many blueprints were due for their check, and the one that comes next. */
	float mNumDueRecipeChecks = 0;
	int32 mNextRecipeCheck = 0;
	bool mHasInitialized = false;
	bool mRecordDataIsDirty = false;

	// Building them.

	/** The one that was drawn or read last. */
	UPROPERTY()
	FBlueprintSaveData mStoredBlueprintData;
	/** Where previews stand. */
	UPROPERTY()
	TObjectPtr<UWorld> mBlueprintWorld;
	UPROPERTY()
	TArray<TObjectPtr<AQPBuildable>> mBlueprintWorldBuildables;
	TArray<FBlueprintBuildEffectData> mPendingBlueprintBuildEffects;
	int32 mBlueprintBuildEffectID = 0;

	// Files.

	/** Keeps the copies of each game apart at its guests, whatever it is called. */
	UPROPERTY(Replicated)
	FString mHostID;
	/** Where the files lie under the session's present name. */
	FString mSessionPath;
	UPROPERTY(ReplicatedUsing = OnRep_ServerManifest)
	FBlueprintManifest mServerManifest;
	FBlueprintManifest mClientManifest;
	TArray<FBlueprintNameAndHash> mMissingClientBlueprints;
	/** The one that is being copied, its bytes so far, and whether the server owes an answer. */
	FBlueprintNameAndHash mPendingFileTransfer;
	TArray<uint8> mFileTransferData;
	bool mHasActiveFileTransfer = false;
	bool mClientAwaitingResponse = false;
	float mTimeToNextRequest = 0;
	/** Of this game's copies. */
	int64 mNumCopiedBytes = 0;
	TArray<FFileNameToRawFileData> mServerRawFileData;
};
