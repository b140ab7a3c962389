#pragma once

#include "CoreMinimal.h"
#include "Templates/SubclassOf.h"

class FReferenceCollector;
class USubsystem;

/** The subsystems of one owner, in the order in which they were started. */
class ENGINE_API FSubsystemCollectionBase
{
public:
	/** Starts a subsystem of every class below the collection's kind that wants to exist for this outer. */
	void Initialize(UObject* outer);
	/** Ends them in reverse order. Nothing is found here afterwards. */
	void Deinitialize();
	bool IsInitialized() const { return Outer != nullptr; }

	/** For use inside USubsystem::Initialize: starts the other one first. Null when it does not want to exist. */
	template <typename T>
	T* InitializeDependency()
	{
		return static_cast<T*>(InitializeDependency(T::StaticClass()));
	}
	USubsystem* InitializeDependency(TSubclassOf<USubsystem> type);

	void AddReferencedObjects(FReferenceCollector& collector);

protected:
	explicit FSubsystemCollectionBase(UClass* (*baseType)());

	/** The first whose class is the given one or derives from it; null when there is none. */
	USubsystem* FindSubsystem(const UClass* type) const;

	TArray<USubsystem*> Subsystems;

private:
	USubsystem* Start(UClass* type);

	UClass* (*BaseType)();
	UObject* Outer = nullptr;
	/** What was looked up by class, so that finding one again is one step. */
	TMap<const UClass*, USubsystem*> ByClass;
};

template <typename Base>
class FSubsystemCollection final : public FSubsystemCollectionBase
{
public:
	FSubsystemCollection() : FSubsystemCollectionBase(&Base::StaticClass) {}

	Base* GetSubsystem(const TSubclassOf<Base>& type) const { return static_cast<Base*>(FindSubsystem(type)); }
	/** In the order in which they were started. */
	TArray<Base*> GetSubsystemArray(const TSubclassOf<Base>& type) const
	{
		TArray<Base*> found;
		for (USubsystem* subsystem : Subsystems)
		{
			if (static_cast<Base*>(subsystem)->IsA(type))
			{
				found.Add(static_cast<Base*>(subsystem));
			}
		}
		return found;
	}
};
