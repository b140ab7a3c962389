#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "BuildGun/QPBuildGunStateBuild.h"
#include "Components/ActorComponent.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Holograms/QPConstructHologramMessage.h"
#include "Holograms/QPHologram.h"
#include "Holograms/QPHologramHelpers.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "Serialization/MemoryReader.h"
#include "Serialization/MemoryWriter.h"
#include "Serialization/ObjectAndNameAsStringProxyArchive.h"
#include "TimerManager.h"
#include "UObject/Property.h"
#include "VarnholtLog.h"

// Construction message: carries the state of a preview from a client to the server. The client also copies this state to the pending
// preview, which is shown until the building arrives.
//
// The message contains the children, references to lightweight buildings, members marked CustomSerialization, and data of AQPHologram's
// subclasses. Each child has its name, recipe and own state. The server has to expect any input. Invalid data sets the archive's error
// flag, and the sender is disconnected.

namespace
{
	/** References to lightweight buildings. Sent as class and index, because server and clients have different temporary actors. */
	struct FLightweightReferences
	{
		friend FArchive& operator<<(FArchive& ar, FLightweightReferences& references)
		{
			return ar << references.PropertyIndices << references.BuildableClasses << references.RuntimeDataIndices;
		}
		bool IsSound() const
		{
			return BuildableClasses.Num() == PropertyIndices.Num() && RuntimeDataIndices.Num() == PropertyIndices.Num();
		}

		TArray<int32> PropertyIndices;
		TArray<UClass*> BuildableClasses;
		TArray<int32> RuntimeDataIndices;
	};

	/**
	 * Calls the function for each member marked CustomSerialization. For a fixed array, calls it for each element instead. The last
	 * argument is the member's index in its class.
	 */
	template <typename Function>
	void ForEachMarkedElement(AQPHologram* hologram, Function&& function)
	{
		int32 number = 0;
		for (FProperty* property : TFieldIterator<FProperty>(hologram->GetClass()))
		{
			for (int32 element = 0; property->HasAnyPropertyFlags(CPF_CustomSerialization) && element < property->ArrayDim;
				 ++element)
			{
				function(*property, property->ContainerPtrToValuePtr<void>(hologram, element), number);
			}
			++number;
		}
	}

	/** Returns true if all floating-point numbers in the value are finite and within the size of the world. */
	bool IsFiniteValue(const FProperty& property, const void* value)
	{
		constexpr double Farthest = 1e9;
		if (const FNumericProperty* const number = CastField<FNumericProperty>(&property))
		{
			return !number->IsFloatingPoint() || FMath::Abs(number->GetFloatingPointPropertyValue(value)) <= Farthest;
		}
		if (const FStructProperty* const type = CastField<FStructProperty>(&property))
		{
			for (const FProperty* member : TFieldIterator<FProperty>(type->Struct))
			{
				if (!IsFiniteValue(*member, member->ContainerPtrToValuePtr<void>(value)))
				{
					return false;
				}
			}
		}
		if (const FArrayProperty* const type = CastField<FArrayProperty>(&property))
		{
			FScriptArrayHelper array(type, value);
			for (int32 index = 0; index < array.Num(); ++index)
			{
				if (!IsFiniteValue(*type->Inner, array.GetRawPtr(index)))
				{
					return false;
				}
			}
		}
		return true;
	}

	/** Returns true if the value refers to a building that was dismantled, or to a part of one. */
	bool IsDismantled(const FProperty& property, const void* value)
	{
		if (const FArrayProperty* const type = CastField<FArrayProperty>(&property))
		{
			FScriptArrayHelper array(type, value);
			for (int32 index = 0; index < array.Num(); ++index)
			{
				if (IsDismantled(*type->Inner, array.GetRawPtr(index)))
				{
					return true;
				}
			}
		}
		const FObjectProperty* const reference = CastField<FObjectProperty>(&property);
		const UObject* const object = reference ? reference->GetObjectPropertyValue(value) : nullptr;
		const UActorComponent* const component = Cast<UActorComponent>(object);
		const IQPDismantleInterface* const thing = Cast<IQPDismantleInterface>(component ? component->GetOwner() : object);
		return thing && thing->GetIsDismantled();
	}

	/** Maximum number of previews in one message, including children. Limited because each preview costs the server time. */
	constexpr int32 MostPreviews = 256;

	/** Returns the temporary actor of a lightweight building. Spawns it if there is none. */
	AQPBuildable* FindLightweightBuildable(const UWorld* world, UClass* buildableClass, int32 runtimeDataIndex)
	{
		AQPLightweightBuildableSubsystem* const records = AQPLightweightBuildableSubsystem::Get(world);
		AQPBuildable* const found = records && buildableClass && buildableClass->IsChildOf<AQPBuildable>()
										? records->FindOrSpawnBuildableForRuntimeData(buildableClass, runtimeDataIndex)
										: nullptr;
		if (!found)
		{
			UE_LOG(LogGame, Error, TEXT("Failed to find lightweight buildable during construct deserialization this is bad."));
		}
		return found;
	}
}

void AQPHologram::PreConstructMessageSerialization()
{
	mConstructionPosition = GetActorLocation();
	mConstructionRotation = GetActorRotation();
	for (AQPHologram* const child : mChildren)
	{
		if (IsValid(child))
		{
			child->PreConstructMessageSerialization();
		}
	}
}

void AQPHologram::SerializeConstructMessage(FArchive& ar, const FNetConstructionID& constructionID)
{
	ar.IsLoading() ? ReadMessageChildren(ar, constructionID) : WriteMessageChildren(ar, constructionID);
	if (ar.IsError())
	{
		return;
	}
	ar.IsLoading() ? ReadMessageMembers(ar) : WriteMessageMembers(ar);
}

void AQPHologram::PostConstructMessageDeserialization()
{
	SetActorLocationAndRotation(mConstructionPosition, mConstructionRotation);
	UpdateBlueprintDesigner();
	OnHologramTransformUpdated();
	SetHidden(mIsDisabled);
	for (AQPHologram* const child : mChildren)
	{
		if (IsValid(child))
		{
			child->PostConstructMessageDeserialization();
		}
	}
}

// Child previews

void AQPHologram::WriteMessageChildren(FArchive& ar, const FNetConstructionID& constructionID)
{
	TArray<AQPHologram*> children = GetHologramChildren();
	children.RemoveAll([](const AQPHologram* child) { return !IsValid(child) || child->IsDisabled(); });
	int32 count = children.Num();
	ar << count;
	for (AQPHologram* const child : children)
	{
		UObject* hologramRecipe = child->GetRecipe();
		check(hologramRecipe);
		ar << child->mHologramNameWithinParent << hologramRecipe;
		child->SerializeConstructMessage(ar, constructionID);
	}
}

void AQPHologram::ReadMessageChildren(FArchive& ar, const FNetConstructionID& constructionID)
{
	constexpr int32 MostGenerations = 8;
	int32 generation = 0;
	const AQPHologram* root = this;
	for (; root->mParent; root = root->mParent)
	{
		++generation;
	}
	int32 count = 0;
	ar << count;
	if (count < 0 || count > MostPreviews || generation > MostGenerations)
	{
		ar.SetError();
	}
	TArray<AQPHologram*> read;
	while (!ar.IsError() && read.Num() < count)
	{
		FName childName;
		UObject* recipe = nullptr;
		ar << childName << recipe;
		AQPHologram* const child = FHologramHelpers::CountPreviews(*root) <= MostPreviews
									   ? FindOrSpawnMessageChild(childName, Cast<UClass>(recipe))
									   : nullptr;
		if (!child || read.Contains(child))
		{
			ar.SetError();
			return;
		}
		child->SerializeConstructMessage(ar, constructionID);
		read.Add(child);
	}
	// Disables the children that are not in the message, because they are disabled on the sender's computer, too.
	for (AQPHologram* const child : mChildren)
	{
		if (IsValid(child) && !read.Contains(child))
		{
			child->SetDisabled(true);
		}
	}
}

AQPHologram* AQPHologram::FindOrSpawnMessageChild(FName childName, TSubclassOf<UQPRecipe> recipe)
{
	const UClass* kind = nullptr;
	if (AQPHologram* const child = FindChildHologramByName(childName); IsValid(child))
	{
		if (!recipe || child->GetRecipe() == recipe)
		{
			return child;
		}
		kind = UQPBlueprintFunctionLibrary::FindNativeClass(child->GetClass());
		// The player has chosen another recipe for this child, so a new child replaces the old one.
		mChildren.Remove(child);
		mChildrenNameLookupMap.Remove(childName);
		child->Destroy();
	}
	if (!recipe)
	{
		UE_LOG(LogHologram, Error,
			TEXT("Failed to spawn a child hologram '%s' of '%s' during construction message deserialization as there was no "
				 "recipe "
				 "provided"),
			*childName.ToString(), *GetFullName());
		return nullptr;
	}
	const AQPRecipeManager* const recipes = AQPRecipeManager::Get(GetWorld());
	// No preview has blueprints as parts. An altered client could send hundreds, and the server would load each of them.
	if ((recipes && !recipes->IsRecipeAvailable(recipe)) || UQPBuildGunStateBuild::IsBlueprintRecipe(recipe))
	{
		return nullptr;
	}
	AQPHologram* const child = SpawnChildHologramFromRecipe(this, childName, recipe, GetOwner(), GetActorLocation());
	if (child)
	{
		child->ResetConstructDisqualifiers();
		if (UQPBlueprintFunctionLibrary::FindNativeClass(child->GetClass()) != kind && !MayAddChild(childName, *child))
		{
			// An altered client could add anything, for example a second drill to the same deposit. All parts are checked before the first one
			// is built, so each would find the deposit free.
			child->AddConstructDisqualifier(UQPCDInvalidPlacement::StaticClass());
		}
	}
	return child;
}

// Members marked CustomSerialization

void AQPHologram::WriteMessageMembers(FArchive& ar)
{
	FLightweightReferences references;
	ForEachMarkedElement(this,
		[&references](const FProperty& property, void* value, int32 number)
		{
			const FObjectPropertyBase* const reference = CastField<FObjectPropertyBase>(&property);
			const UObject* const object = reference ? reference->GetObjectPropertyValue(value) : nullptr;
			checkf(!object || !object->IsA<AQPHologram>(),
				TEXT("CustomSerialization should not be used on Hologram property '%s'. Child holograms are automatically "
					 "serialized."),
				*property.GetFullName());
			const AQPBuildable* const buildable = property.IsA<FObjectProperty>() ? Cast<AQPBuildable>(object) : nullptr;
			if (buildable && buildable->GetIsLightweightTemporary())
			{
				references.PropertyIndices.Add(number);
				references.BuildableClasses.Add(buildable->GetClass());
				references.RuntimeDataIndices.Add(buildable->GetRuntimeDataIndex());
			}
		});
	ar << references;
	ForEachMarkedElement(
		this, [&ar](const FProperty& property, void* value, int32) { property.NetSerializeItem(ar, nullptr, value); });
}

void AQPHologram::ReadMessageMembers(FArchive& ar)
{
	// The instigator is restored after reading, because clients must not choose it.
	APawn* const builder = mConstructionInstigator;
	FLightweightReferences references;
	ar << references;
	if (!references.IsSound())
	{
		ar.SetError();
		return;
	}
	int32 nextReference = 0;
	bool isAnythingDismantled = false;
	TArray<FName> notifies;
	ForEachMarkedElement(this,
		[&](const FProperty& property, void* value, int32 number)
		{
			if (ar.IsError())
			{
				return;
			}
			property.NetSerializeItem(ar, nullptr, value);
			const FObjectProperty* const reference = CastField<FObjectProperty>(&property);
			if (reference && references.PropertyIndices.IsValidIndex(nextReference) &&
				references.PropertyIndices[nextReference] == number)
			{
				reference->SetObjectPropertyValue(
					value, FindLightweightBuildable(GetWorld(), references.BuildableClasses[nextReference],
							   references.RuntimeDataIndices[nextReference]));
				++nextReference;
			}
			if (!IsFiniteValue(property, value))
			{
				ar.SetError();
			}
			isAnythingDismantled |= IsDismantled(property, value);
			if (!property.RepNotifyFunc.IsNone())
			{
				notifies.AddUnique(property.RepNotifyFunc);
			}
		});
	// Another player may have dismantled a building before the server received this request. A preview that replaces a building does not
	// use the connections in the message, but those that the building has now.
	if (isAnythingDismantled && !GetUpgradedActor())
	{
		AddConstructDisqualifier(UQPCDInvalidPlacement::StaticClass());
	}
	mConstructionInstigator = builder;
	mScrollRotation %= 360;
	if (nextReference != references.PropertyIndices.Num() || !AreMessageMembersSound())
	{
		ar.SetError();
	}
	for (const FName notify : notifies)
	{
		if (!ar.IsError())
		{
			ProcessEvent(FindFunctionChecked(notify), nullptr);
		}
	}
}

// References between a preview and its child previews

void FQPPendingConstructionHologramArchive::WriteReference(UObject* object)
{
	AActor* const actor = !object || object->IsA<AActor>() ? Cast<AActor>(object) : object->GetTypedOuter<AActor>();
	AQPHologram* const hologram = Cast<AQPHologram>(actor);
	uint32 isInTree = hologram ? 1 : 0;
	InnerArchive << isInTree;
	if (!hologram)
	{
		InnerArchive << object;
		return;
	}
	TArray<FName> names;
	const AQPHologram* top = hologram;
	for (; top->GetParentHologram(); top = top->GetParentHologram())
	{
		names.Add(top->GetNameWithinParentHologram());
	}
	if (top != mRootHologram)
	{
		UE_LOG(LogHologram, Error,
			TEXT("Failed to serialize Object '%s' belonging to Hologram '%s', which is not a Child Hologram of '%s'"),
			*GetFullNameSafe(object), *GetFullNameSafe(hologram), *GetFullNameSafe(mRootHologram));
		SetError();
		names.Empty();
	}
	FString path = object == hologram ? TEXT("None") : object->GetPathName(hologram);
	InnerArchive << names << path;
}

UObject* FQPPendingConstructionHologramArchive::ReadReference()
{
	uint32 isInTree = 0;
	InnerArchive << isInTree;
	if (isInTree != 1)
	{
		UObject* object = nullptr;
		InnerArchive << object;
		return object;
	}
	TArray<FName> names;
	FString path;
	InnerArchive << names << path;
	AQPHologram* hologram = mRootHologram;
	for (int32 index = names.Num() - 1; index >= 0; --index)
	{
		AQPHologram* const child = hologram->FindChildHologramByName(names[index]);
		if (!IsValid(child))
		{
			UE_LOG(LogHologram, Error, TEXT("Failed to find Child Hologram '%s' inside of Hologram '%s'"),
				*names[index].ToString(), *hologram->GetFullName());
			SetError();
			return nullptr;
		}
		hologram = child;
	}
	return path.Equals(TEXT("None"), ESearchCase::IgnoreCase) ? hologram
															  : StaticFindObject(UObject::StaticClass(), hologram, *path);
}

FArchive& FQPPendingConstructionHologramArchive::operator<<(UObject*& value)
{
	if (IsLoading())
	{
		value = ReadReference();
	}
	else
	{
		WriteReference(value);
	}
	return *this;
}

FArchive& FQPPendingConstructionHologramArchive::operator<<(FObjectPtr& value)
{
	UObject* object = value.Get();
	*this << object;
	value = FObjectPtr(object);
	return *this;
}

FArchive& FQPPendingConstructionHologramArchive::operator<<(FWeakObjectPtr& value)
{
	UObject* object = value.Get();
	*this << object;
	value = object;
	return *this;
}

// Pending preview, shown until the server has built the building

void AQPHologram::SetupPendingConstructionHologram(AQPHologram* sourceHologram)
{
	TArray<uint8> bytes;
	FMemoryWriter writer(bytes);
	FObjectAndNameAsStringProxyArchive writtenAsTexts(writer, false);
	FQPPendingConstructionHologramArchive written(writtenAsTexts, sourceHologram);
	sourceHologram->PreConstructMessageSerialization();
	sourceHologram->SerializeConstructMessage(written, FNetConstructionID());

	FMemoryReader reader(bytes);
	FObjectAndNameAsStringProxyArchive readAsTexts(reader, false);
	FQPPendingConstructionHologramArchive read(readAsTexts, this);
	SerializeConstructMessage(read, FNetConstructionID());
	PostConstructMessageDeserialization();

	constexpr float LongestWait = 60.f;
	SetPlacementMaterialState(EHologramMaterialState::HMS_OK);
	GetWorldTimerManager().SetTimer(mPendingConstructionTimeoutHandle,
		FTimerDelegate::CreateUObject(this, &AQPHologram::OnPendingConstructionHologramTimeout), LongestWait, false);
}

void AQPHologram::OnPendingConstructionHologramTimeout()
{
	UE_LOG(LogTemp, Warning, TEXT("(%s) pending Hologram was timed out"), *GetName());
	if (AQPBuildableSubsystem* const buildables = AQPBuildableSubsystem::Get(GetWorld()))
	{
		buildables->RemovePendingConstructionHologram(mLocalPendingConstructionID);
	}
}
