#include "UObject/Object.h"
#include "Containers/String.h"
#include "Misc/ScopeLock.h"
#include "Misc/StringBuilder.h"
#include "Serialization/StructuredArchive.h"
#include "Templates/Casts.h"
#include "UObject/ObjectFactory.h"
#include "UObject/ObjectPlaces.h"
#include "UObject/Package.h"
#include "UObject/PrimaryAssetId.h"

UObject::UObject(const FObjectInitializer& initializer) {}

UObject::~UObject() = default;

// Lifecycle

void UObject::MarkAsGarbage()
{
	FObjectPlaces::Mark(this, EInternalObjectFlags::Garbage);
}

void UObject::AddToRoot()
{
	FObjectPlaces::Mark(this, EInternalObjectFlags::RootSet);
}

void UObject::RemoveFromRoot()
{
	FObjectTable::GetSlot(this).Marks.FetchAnd(~uint32(EInternalObjectFlags::RootSet), EMemoryOrder::Relaxed);
}

void UObject::BeginDestroy() {}

void UObject::FinishDestroy() {}

bool UObject::ConditionalBeginDestroy()
{
	if (HasAnyFlags(RF_BeginDestroyed))
	{
		return false;
	}
	SetFlags(RF_BeginDestroyed);
	BeginDestroy();
	return true;
}

bool UObject::ConditionalFinishDestroy()
{
	if (HasAnyFlags(RF_FinishDestroyed))
	{
		return false;
	}
	SetFlags(RF_FinishDestroyed);
	FinishDestroy();
	return true;
}

void UObject::AddReferencedObjects(UObject* self, FReferenceCollector& collector) {}

// Serialization

void UObject::Serialize(FStructuredArchiveRecord record)
{
	Serialize(record.GetUnderlyingArchive());
}

int32 UObject::GetLinkerCustomVersion(const FGuid& key) const
{
	FArchiveState state;
	if (const FCustomVersionArray* const stored = GetPackage()->GetStoredVersions())
	{
		state.SetCustomVersions(*stored);
	}
	return state.CustomVer(key);
}

// Outer and name

UObject* UObject::GetTypedOuter(const UClass* type) const
{
	UObject* outer = GetOuter();
	while (outer && !outer->IsA(type))
	{
		outer = outer->GetOuter();
	}
	return outer;
}

UPackage* UObject::GetPackage() const
{
	const UObject* top = this;
	while (const UObject* const outer = top->GetOuter())
	{
		top = outer;
	}
	return const_cast<UPackage*>(Cast<UPackage>(top));
}

bool UObject::IsIn(const UObject* someOuter) const
{
	const UObject* outer = GetOuter();
	while (outer && outer != someOuter)
	{
		outer = outer->GetOuter();
	}
	return outer && someOuter;
}

FString UObject::GetName() const
{
	return GetFName().ToString();
}

namespace
{
	void AppendPath(const UObject* object, const UObject* stopOuter, FStringBuilderBase& out)
	{
		const UObject* const outer = object->GetOuter();
		if (outer && outer != stopOuter)
		{
			AppendPath(outer, stopOuter, out);
			// The path has the form Package.Asset:Object.Inner. Only the object directly inside the package is followed by a colon.
			const bool outerInPackage = outer->GetOuter() && outer->GetOuter()->IsA<UPackage>();
			out.AppendChar(outerInPackage ? u':' : u'.');
		}
		object->GetFName().AppendString(out);
	}
}

FString UObject::GetPathName(const UObject* stopOuter) const
{
	if (this == stopOuter)
	{
		return TEXT("None");
	}
	TStringBuilder<256> path;
	AppendPath(this, stopOuter, path);
	return FString(path.ToView());
}

FString UObject::GetFullName(const UObject* stopOuter) const
{
	FString name = GetClass()->GetName();
	name.AppendChar(u' ');
	return name += GetPathName(stopOuter);
}

FString GetNameSafe(const UObject* object)
{
	return object ? object->GetName() : FString(TEXT("None"));
}

FString GetPathNameSafe(const UObject* object)
{
	return object ? object->GetPathName() : FString(TEXT("None"));
}

FString GetFullNameSafe(const UObject* object)
{
	return object ? object->GetFullName() : FString(TEXT("None"));
}

bool UObject::Rename(const TCHAR* newName, UObject* newOuter, uint32 flags)
{
	UObject* const outer = newOuter ? newOuter : GetOuter();
	FName name = newName ? FName(newName) : GetFName();
	const bool isSame = outer == GetOuter() && name == GetFName();
	if (newName ? isSame : newOuter == GetOuter())
	{
		return true;
	}
	const UObject* const holder = StaticFindObjectFast(nullptr, outer, name);
	if (holder && IsValid(holder) && holder != this)
	{
		if (newName)
		{
			return false;
		}
		name = MakeUniqueObjectName(outer, GetClass(), name);
	}
	else if (!newName && !newOuter)
	{
		name = MakeUniqueObjectName(outer, GetClass());
	}
	const FScopeLock lock(&FObjectPlaces::GetLock());
	FObjectPlaces::Move(this, outer, name);
	return true;
}

UWorld* UObject::GetWorld() const
{
	const UObject* const outer = GetOuter();
	return outer ? outer->GetWorld() : nullptr;
}

FPrimaryAssetId UObject::GetPrimaryAssetId() const
{
	return FPrimaryAssetId();
}

bool UObject::IsTemplate() const
{
	const UObject* object = this;
	while (object && !object->HasAnyFlags(RF_ClassDefaultObject | RF_ArchetypeObject))
	{
		object = object->GetOuter();
	}
	return object != nullptr;
}

UObject* UObject::GetArchetype() const
{
	const UClass* const type = GetClass();
	if (HasAnyFlags(RF_ClassDefaultObject))
	{
		const UClass* const parent = type->GetSuperClass();
		return parent ? parent->GetDefaultObject() : nullptr;
	}
	if (HasAnyFlags(RF_DefaultSubObject))
	{
		const UObject* const source = GetOuter()->GetArchetype();
		UObject* const counterpart = source ? StaticFindObjectFast(nullptr, source, GetFName()) : nullptr;
		if (counterpart && IsA(counterpart->GetClass()))
		{
			return counterpart;
		}
	}
	return type->GetDefaultObject();
}

UObject* UObject::GetDefaultSubobjectByName(FName name) const
{
	UObject* const found = StaticFindObjectFast(nullptr, this, name);
	return found && found->HasAnyFlags(RF_DefaultSubObject) ? found : nullptr;
}

// Network. AActor and UActorComponent override these functions.

void UObject::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& outProperties) const {}

bool UObject::IsSupportedForNetworking() const
{
	return IsNameStableForNetworking();
}

bool UObject::IsNameStableForNetworking() const
{
	return HasAnyFlags(RF_WasLoaded | RF_DefaultSubObject | RF_ClassDefaultObject) || IsA<UField>();
}

int32 UObject::GetFunctionCallspace(UFunction* function, FFrame* stack)
{
	return FunctionCallspace::Local;
}

bool UObject::CallRemoteFunction(UFunction* function, void* parameters, FOutParmRec* outParameters, FFrame* stack)
{
	return false;
}
