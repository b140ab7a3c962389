#pragma once

#include "FactoryTick/QPFactoryTickFunction.h"
#include "GameFramework/Actor.h"
#include "Internationalization/Text.h"
#include "Saving/QPSaveInterface.h"
#include "Templates/SubclassOf.h"
#include "QPBuildable.generated.h"

class AQPDecorationTemplate;
class AQPHologram;
struct FPoolHandle;

/**
 * Anything that players build and that stays where it is.
 *
 * Enters the world's buildable subsystem when it begins play. Its own work is done in `Factory_Tick`, on a factory worker.
 */
UCLASS()
class VARNHOLT_API AQPBuildable : public AActor, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPBuildable();

	/**
	 * One step of the factory. Runs on a worker beside other buildings' steps: it may change this building only, read others
	 * through what is marked as safe for that, and post tasks for whatever belongs to the game thread.
	 */
	virtual void Factory_Tick(float dt);
	/** The same for this building alone, from the game thread. */
	void TickFactory(float dt, ELevelTick tickType);
	UFUNCTION(BlueprintImplementableEvent)
	void Factory_ReceiveTick(float dt);

	/** How many ways items can leave by. */
	uint8 GetNumFactoryOuputConnections() const;

	/** The building's box as it was when it began to play. */
	const FBox& GetCachedBounds() const { return mCachedBounds; }
	bool ShouldModifyWorldGrid() const { return mShouldModifyWorldGrid; }
	bool DoesAffectOcclusionSystem() const { return mAffectsOcclusion; }

	/** Components of this class are shown around the building: see FQPBackgroundThread. */
	TSubclassOf<AQPDecorationTemplate> GetDecorationTemplate() const { return mDecoratorClass; }
	/** What the building shows by means of the pool. */
	const TArray<FPoolHandle*>& GetPoolHandles() const { return mPoolHandles; }
	/** Whether that is to be seen from the beginning. */
	virtual bool GetPoolHandleInitialState() const { return true; }

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	bool ShouldSave_Implementation() const override { return true; }
	bool NeedTransform_Implementation() override { return true; }

	/** The preview that places it. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPHologram> mHologramClass;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText mDisplayName;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText mDescription;

	/** Never registered: a subclass that works in the factory pass sets its `bCanEverTick`. */
	UPROPERTY(EditDefaultsOnly)
	FFactoryTickFunction mFactoryTickFunction;

protected:
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPDecorationTemplate> mDecoratorClass;
	/** Keeps rain off what is below. */
	UPROPERTY(EditDefaultsOnly)
	bool mAffectsOcclusion = false;
	UPROPERTY(EditDefaultsOnly)
	bool mShouldModifyWorldGrid = true;

private:
	friend class FQPBackgroundThread;

	void RegisterWithBackgroundThread();
	/** Takes away what the pool shows for the building. */
	void UnregisterFromBackgroundThread();

	FBox mCachedBounds;
	/** They end with the background thread, which empties this list. */
	TArray<FPoolHandle*> mPoolHandles;
	bool mIsRegisteredWithBackgroundThread = false;
	bool mImplementsFactoryReceiveTick = false;
};
