#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "UObject/SoftObjectPtr.h"
#include "SignificanceManager.generated.h"

class UWorld;

/**
 * When an object is notified of its significance: never, possibly on a worker thread, or on the game thread after all objects were
 * evaluated.
 */
enum class EPostSignificanceType : uint8
{
	None = 0,
	Concurrent = 1,
	Sequential = 2
};

/**
 * Ranks the registered objects of a world by their significance for the viewpoints, and notifies them of changes.
 *
 * There is at most one per world. The engine configuration names its class. Game thread only.
 */
UCLASS(Config = Engine, DefaultConfig)
class RANKFIELD_API USignificanceManager : public UObject
{
	GENERATED_BODY()

public:
	/** A registered object, as it is passed to the functions that it was registered with. */
	struct FManagedObjectInfo
	{
		UObject* GetObject() const { return Object; }
		FName GetTag() const { return Tag; }
		/** Returns -1 before the first update. */
		float GetSignificance() const { return Significance; }

	protected:
		FManagedObjectInfo(UObject* object, FName tag) : Object(object), Tag(tag) {}

		UObject* Object;
		FName Tag;
		float Significance = -1.f;
	};

	/** Returns the significance of an object for one viewpoint. May run on worker threads, so it must only read. */
	using FManagedObjectSignificanceFunction = TFunction<float(FManagedObjectInfo*, const FTransform&)>;
	/** Receives the old and the new significance. The last parameter is true in the final call for an object. */
	using FManagedObjectPostSignificanceFunction = TFunction<void(FManagedObjectInfo*, float, float, bool)>;

	/** Registration data for objects with this tag. */
	struct FSignificanceTypeInfo
	{
		FName Tag;
		EPostSignificanceType PostSignificanceType = EPostSignificanceType::None;
		FManagedObjectSignificanceFunction SignificanceFunction;
		FManagedObjectPostSignificanceFunction PostSignificanceFunction;
		/** Expected number of objects, for which memory is reserved. */
		int32 ExpectedObjects = 0;
	};

	USignificanceManager();
	~USignificanceManager() override;

	/** For tests: if true, new worlds have no manager. */
	static bool bIsAbsent;

	/** Returns null for worlds without a manager. */
	static USignificanceManager* Get(const UWorld* world);
	UWorld* GetWorld() const override;

	/** Evaluates all objects for these viewpoints. Without viewpoints, no object is significant. */
	virtual void Update(TArrayView<const FTransform> viewpoints);
	/** Has no effect if the object is registered already. */
	virtual void RegisterObject(UObject* object, FName tag, FManagedObjectSignificanceFunction significanceFunction,
		EPostSignificanceType postSignificanceType = EPostSignificanceType::None,
		FManagedObjectPostSignificanceFunction postSignificanceFunction = nullptr);
	virtual void UnregisterObject(UObject* object);

	/** Returns the objects with this tag, the most significant first. */
	const TArray<FManagedObjectInfo*>& GetManagedObjects(FName tag) const;
	void GetManagedObjects(TArray<FManagedObjectInfo*>& outObjects) const;
	/** Returns -1 for unknown objects. */
	float GetSignificance(const UObject* object) const;

protected:
	/** Filled by constructors of subclasses. */
	TArray<FSignificanceTypeInfo> SignificanceTypes;

private:
	struct FManagedObject;

	/** Removes objects that were destroyed without being unregistered, and those that were unregistered during an update. */
	void DropTheGone();

	/** Class of the managers. If it is not set, worlds have none. */
	UPROPERTY(GlobalConfig)
	TSoftClassPtr<USignificanceManager> SignificanceManagerClassName;
	friend class USignificanceSubsystem;

	TArray<TUniquePtr<FManagedObject>> Objects;
	TMap<const UObject*, FManagedObject*> ByObject;
	TMap<FName, TArray<FManagedObjectInfo*>> ByTag;
	bool bIsUpdating = false;
};
