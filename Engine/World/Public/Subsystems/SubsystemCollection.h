#pragma once

#include "CoreMinimal.h"
#include "Templates/SubclassOf.h"

class FReferenceCollector;
class USubsystem;

/** The subsystems of one owner, in the order in which they were started. */
class ENGINE_API FSubsystemCollectionBase
{
public:
	/** Creates a subsystem of each class that is derived from the base type, if its ShouldCreateSubsystem returns true. */
	void Initialize(UObject* outer);
	/** Ends the subsystems in reverse order. Afterwards the collection is empty. */
	void Deinitialize();
	bool IsInitialized() const { return Outer != nullptr; }

	/** Initializes subsystem T now if necessary. For use in USubsystem::Initialize. Null if the subsystem should not be created. */
	template <typename T>
	T* InitializeDependency()
	{
		return static_cast<T*>(InitializeDependency(T::StaticClass()));
	}
	USubsystem* InitializeDependency(TSubclassOf<USubsystem> type);

	void AddReferencedObjects(FReferenceCollector& collector);

protected:
	explicit FSubsystemCollectionBase(UClass* (*baseType)());

	/** Returns the first subsystem of the class or a subclass. Null if there is none. */
	USubsystem* FindSubsystem(const UClass* type) const;

	TArray<USubsystem*> Subsystems;

private:
	USubsystem* Start(UClass* type);

	UClass* (*BaseType)();
	UObject* Outer = nullptr;
	/** Results of earlier searches, by the class that was searched for. */
	TMap<const UClass*, USubsystem*> ByClass;
};

template <typename Base>
class FSubsystemCollection final : public FSubsystemCollectionBase
{
public:
	FSubsystemCollection() : FSubsystemCollectionBase(&Base::StaticClass) {}

	Base* GetSubsystem(const TSubclassOf<Base>& type) const { return static_cast<Base*>(FindSubsystem(type)); }
	/** Returns the subsystems in the order in which they were started. */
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
