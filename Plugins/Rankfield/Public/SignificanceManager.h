#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "UObject/SoftObjectPtr.h"
#include "SignificanceManager.generated.h"

class UWorld;

/** When an object hears of its significance: never, perhaps on a worker thread, or on the game thread once all are known. */
enum class EPostSignificanceType : uint8
{
	None = 0,
	Concurrent = 1,
	Sequential = 2
};

/**
 * Ranks the registered objects of a world by how much they matter to those who look on, and tells them when that changes.
 *
 * One a world, of the class that the engine's configuration names; a world may have none. Game thread only.
 */
UCLASS(Config = Engine, DefaultConfig)
class RANKFIELD_API USignificanceManager : public UObject
{
	GENERATED_BODY()

public:
	/** One registered object. The functions that an object is registered with get to see it. */
	struct FManagedObjectInfo
	{
		UObject* GetObject() const { return Object; }
		FName GetTag() const { return Tag; }
		/** -1 before the first update. */
		float GetSignificance() const { return Significance; }

	protected:
		FManagedObjectInfo(UObject* object, FName tag) : Object(object), Tag(tag) {}

		UObject* Object;
		FName Tag;
		float Significance = -1.f;
	};

	/** How much an object matters to one viewpoint. May run on workers, so it only reads. */
	using FManagedObjectSignificanceFunction = TFunction<float(FManagedObjectInfo*, const FTransform&)>;
	/** Old and new significance; the last call of an object's life here says so. */
	using FManagedObjectPostSignificanceFunction = TFunction<void(FManagedObjectInfo*, float, float, bool)>;

	/** What objects of a tag are registered with. */
	struct FSignificanceTypeInfo
	{
		FName Tag;
		EPostSignificanceType PostSignificanceType = EPostSignificanceType::None;
		FManagedObjectSignificanceFunction SignificanceFunction;
		FManagedObjectPostSignificanceFunction PostSignificanceFunction;
		/** Expected number of objects: room is made for them. */
		int32 ExpectedObjects = 0;
	};

	USignificanceManager();
	~USignificanceManager() override;

	/** For tests: worlds that are made from now on have none. */
	static bool bIsAbsent;

	/** Null for worlds without one. */
	static USignificanceManager* Get(const UWorld* world);
	UWorld* GetWorld() const override;

	/** Measures everything from these places. Without any, nothing matters. */
	virtual void Update(TArrayView<const FTransform> viewpoints);
	/** A second registration changes nothing. */
	virtual void RegisterObject(UObject* object, FName tag, FManagedObjectSignificanceFunction significanceFunction,
		EPostSignificanceType postSignificanceType = EPostSignificanceType::None,
		FManagedObjectPostSignificanceFunction postSignificanceFunction = nullptr);
	virtual void UnregisterObject(UObject* object);

	/** Most significant first. */
	const TArray<FManagedObjectInfo*>& GetManagedObjects(FName tag) const;
	void GetManagedObjects(TArray<FManagedObjectInfo*>& outObjects) const;
	/** -1 for unknown objects. */
	float GetSignificance(const UObject* object) const;

protected:
	/** Filled by constructors of subclasses. */
	TArray<FSignificanceTypeInfo> SignificanceTypes;

private:
	struct FManagedObject;

	/** Leaves out what was destroyed without a word, and what was unregistered during an update. */
	void DropTheGone();

	/** The class that a world gets its manager of; none: worlds have no manager. */
	UPROPERTY(GlobalConfig)
	TSoftClassPtr<USignificanceManager> SignificanceManagerClassName;
	friend class USignificanceSubsystem;

	TArray<TUniquePtr<FManagedObject>> Objects;
	TMap<const UObject*, FManagedObject*> ByObject;
	TMap<FName, TArray<FManagedObjectInfo*>> ByTag;
	bool bIsUpdating = false;
};
