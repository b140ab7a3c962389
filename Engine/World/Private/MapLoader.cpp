#include "MapLoader.h"

#include "Components/SceneComponent.h"
#include "Components/SplineComponent.h"
#include "Content/ContentCatalog.h"
#include "Content/ContentLoaders.h"
#include "Engine/Engine.h"
#include "Engine/Level.h"
#include "Engine/LevelStreamingAlwaysLoaded.h"
#include "Engine/LevelStreamingDynamic.h"
#include "Engine/PlacedActors.h"
#include "Engine/World.h"
#include "FoliageInstancedStaticMeshComponent.h"
#include "FoliageType_InstancedStaticMesh.h"
#include "GameFramework/WorldSettings.h"
#include "InstancedFoliageActor.h"
#include "Misc/PackageName.h"
#include "Misc/Suggestion.h"
#include "UObject/Package.h"
#include "WorldPartition/WorldPartition.h"
#include "WorldPartition/WorldPartitionRuntimeCell.h"
#include "WorldPartition/WorldPartitionRuntimeSpatialHash.h"

// Example of a map in a content file:
//
//	"type": "Map",
//	"worldSettings": { "class": "QPWorldSettings", "mStartTimeOfDay": 8 },
//	"actors": {
//		"IronNode": { "class": "BP_IronNode", "location": [1200, 0, 100], "rotation": [0, 90, 0],
//			"scale": [1, 1, 1], "components": { "Mesh": { "Mobility": "Static" } }, "mAmount": 3 }
//	},
//	"levels": { "/Game/Maps/Cave": { "alwaysLoaded": true, "location": [0, 0, -5000] } },
//	"cells": { "MainGrid_L0_X0_Y0": { "map": "/Game/Maps/Cell_0_0", "grid": 0, "range": 25600, "lod": false,
//		"min": [0, 0, 0], "max": [25600, 25600, 5000] } },
//	"cellHash": "/Script/Varnholt.QPWorldPartitionRuntimeSpatialHash",
//	"foliage": { "Foliage_Fern": [ [100, 0, 0], { "location": [250, 40, 0], "rotation": [0, 90, 0], "scale": [2, 2, 2] } ] }
//
// Only "type" is required. The configuration sets the default "cellHash". Rotations are pitch, yaw and roll in degrees. Other keys set
// members of the object. A spline component also takes "points". Each is [x, y, z] or the members of an FSplinePoint, in local space.

static FVector ReadVector(const FContentValue& value, const FVector& byDefault, FContentErrors& errors)
{
	const TArray<FContentValue>& numbers = value.GetElements();
	const auto isOther = [](const FContentValue& element) { return element.GetKind() != FContentValue::EKind::Number; };
	if (!value.IsArray() || numbers.Num() != 3 || numbers.ContainsByPredicate(isOther))
	{
		errors.Add(value, TEXT("three numbers are expected: [x, y, z]"));
		return byDefault;
	}
	const auto number = [&numbers](int32 index) { return FCString::Atod(*numbers[index].GetText()); };
	return FVector(number(0), number(1), number(2));
}

static FVector ReadVector(const FContentValue& values, const TCHAR* key, const FVector& byDefault, FContentErrors& errors)
{
	const FContentValue* const value = values.Find(key);
	return value ? ReadVector(*value, byDefault, errors) : byDefault;
}

static FTransform ReadTransform(const FContentValue& values, FContentErrors& errors)
{
	const FVector angles = ReadVector(values, TEXT("rotation"), FVector::ZeroVector, errors);
	return FTransform(FRotator(angles.X, angles.Y, angles.Z), ReadVector(values, TEXT("location"), FVector::ZeroVector, errors),
		ReadVector(values, TEXT("scale"), FVector::OneVector, errors));
}

/** Creates the objects of a world from a content file, in the order of the file. */
class FMapBuilder
{
public:
	FMapBuilder(UPackage* package, FName name, const FContentValue& body, FContentErrors& errors) : Body(body), Errors(errors)
	{
		World = NewObject<UWorld>(package, name, RF_WasLoaded);
		Level = NewObject<ULevel>(World, TEXT("PersistentLevel"), RF_WasLoaded);
		World->PersistentLevel = Level;
		Level->OwningWorld = World;
	}

	UWorld* Build()
	{
		CheckContentWords(Body,
			{TEXT("type"), TEXT("worldSettings"), TEXT("actors"), TEXT("foliage"), TEXT("levels"), TEXT("cells"),
				TEXT("cellHash"), TEXT("tags"), TEXT("versions")},
			Errors);
		AddWorldSettings();
		if (const FContentValue* const actors = Body.Find(TEXT("actors")))
		{
			for (const FContentValue& actor : actors->GetElements())
			{
				Add(actor, nullptr, FName(*actor.GetKey()));
			}
		}
		// Members may refer to other actors of the map, so they are set when all actors exist.
		for (const FPlaced& placed : Actors)
		{
			Fill(placed);
		}
		AddFoliage();
		AddStreamingLevels();
		AddCells();
		return World;
	}

private:
	struct FPlaced
	{
		AActor* Actor;
		const FContentValue* Values;
	};

	void AddWorldSettings()
	{
		UClass* type = GEngine ? GEngine->WorldSettingsClassName.LoadSynchronous() : nullptr;
		type = type ? type : AWorldSettings::StaticClass();
		static const FContentValue nothing;
		const FContentValue* const values = Body.Find(TEXT("worldSettings"));
		Level->WorldSettings = Cast<AWorldSettings>(Add(values ? *values : nothing, type, TEXT("WorldSettings")));
	}

	AActor* Add(const FContentValue& values, UClass* byDefault, FName name)
	{
		const FContentValue* const className = values.Find(TEXT("class"));
		UClass* type = className ? FindContentClass(*className, Errors) : byDefault;
		if (!type && !className)
		{
			Errors.Add(values, FString::Printf(TEXT("%s needs a \"class\""), *name.ToString()));
		}
		else if (type && (!type->IsChildOf<AActor>() || type->HasAnyClassFlags(CLASS_Abstract)))
		{
			Errors.Add(className ? *className : values,
				FString::Printf(type->IsChildOf<AActor>() ? TEXT("%s is abstract. Use a class that is derived from it")
														  : TEXT("%s is not an actor class"),
					*type->GetName()));
			type = nullptr;
		}
		if (!type)
		{
			return nullptr;
		}
		AActor* const actor = NewObject<AActor>(Level, type, name, RF_WasLoaded);
		actor->bNetStartup = true;
		actor->bHasFinishedSpawning = true;
		Level->AddActor(actor);
		Level->LastNumbers.Add(type->GetFName(), Level->NumMapActors++);
		Actors.Add({actor, &values});
		return actor;
	}

	void Fill(const FPlaced& placed)
	{
		static const TCHAR* const reserved[] = {
			TEXT("class"), TEXT("location"), TEXT("rotation"), TEXT("scale"), TEXT("components")};
		AActor* const actor = placed.Actor;
		FTransform transform = ReadTransform(*placed.Values, Errors);
		actor->CreateContentComponents(FTransform(transform.GetRotation(), transform.GetLocation()));
		if (actor->GetRootComponent() && !placed.Values->Find(TEXT("scale")))
		{
			transform.SetScale3D(actor->GetRootComponent()->GetRelativeScale3D());
		}
		actor->SetActorTransform(transform);
		ImportContentMembers(actor, *placed.Values, Errors, reserved);
		if (const FContentValue* const components = placed.Values->Find(TEXT("components")))
		{
			for (const FContentValue& component : components->GetElements())
			{
				UObject* const part = StaticFindObjectFast(nullptr, actor, FName(*component.GetKey()));
				if (USplineComponent* const spline = Cast<USplineComponent>(part))
				{
					FillSpline(*spline, component);
				}
				else if (part)
				{
					ImportContentMembers(part, component, Errors);
				}
				else
				{
					Errors.Add(
						component, FString::Printf(TEXT("%s has no component \"%s\""), *actor->GetName(), *component.GetKey()));
				}
			}
		}
		ForEachObjectWithOuter(actor,
			[](UObject* part)
			{
				part->SetFlags(RF_WasLoaded);
				part->PostLoad();
			});
		actor->PostLoad();
		actor->RunConstructionScripts(transform);
	}

	void FillSpline(USplineComponent& spline, const FContentValue& values)
	{
		static const TCHAR* const reserved[] = {TEXT("points")};
		ImportContentMembers(&spline, values, Errors, reserved);
		const FContentValue* const places = values.Find(TEXT("points"));
		if (!places)
		{
			return;
		}
		TArray<FSplinePoint> points;
		for (const FContentValue& place : places->GetElements())
		{
			FSplinePoint& point = points.Emplace_GetRef(float(points.Num()), FVector::ZeroVector);
			if (place.IsObject())
			{
				ImportContentMembers(FSplinePoint::StaticStruct(), &point, &spline, place, Errors);
			}
			else
			{
				point.Position = ReadVector(place, FVector::ZeroVector, Errors);
			}
		}
		if (points.Num() < 2)
		{
			Errors.Add(*places, TEXT("a spline needs at least two points"));
			return;
		}
		spline.ClearSplinePoints(false);
		spline.AddPoints(points);
	}

	/** Creates foliage actors. The world is divided into cells, and each cell with foliage gets one actor. */
	void AddFoliage()
	{
		const FContentValue* const foliage = Body.Find(TEXT("foliage"));
		TMap<FIntVector, AInstancedFoliageActor*> actors;
		for (const FContentValue& places : foliage ? foliage->GetElements() : TArray<FContentValue>())
		{
			const FContentValue typeName(FContentValue::EKind::String, places.GetKey(), places.GetLine());
			auto* const type = static_cast<UFoliageType_InstancedStaticMesh*>(
				FindContentAsset(typeName, UFoliageType_InstancedStaticMesh::StaticClass(), Errors));
			TMap<FIntVector, TArray<FTransform>> cells;
			for (const FContentValue& place : places.GetElements())
			{
				const FTransform transform =
					place.IsObject() ? ReadTransform(place, Errors) : FTransform(ReadVector(place, FVector::ZeroVector, Errors));
				const FVector cell = transform.GetLocation() / AInstancedFoliageActor::CellSize;
				cells.FindOrAdd(FIntVector(FMath::FloorToInt(cell.X), FMath::FloorToInt(cell.Y), FMath::FloorToInt(cell.Z)))
					.Add(transform);
			}
			for (auto& [cell, transforms] : type ? cells : TMap<FIntVector, TArray<FTransform>>())
			{
				AInstancedFoliageActor*& actor = actors.FindOrAdd(cell, nullptr);
				if (!actor)
				{
					static const FContentValue nothing;
					actor = CastChecked<AInstancedFoliageActor>(Add(nothing, AInstancedFoliageActor::StaticClass(),
						*FString::Printf(TEXT("InstancedFoliageActor_%d_%d_%d"), cell.X, cell.Y, cell.Z)));
					Fill(Actors.Last());
					actor->SetActorLocation((FVector(cell) + 0.5) * AInstancedFoliageActor::CellSize);
				}
				AddFoliageOfType(*actor, *type, transforms);
			}
		}
	}

	static void AddFoliageOfType(
		AInstancedFoliageActor& actor, UFoliageType_InstancedStaticMesh& type, TArray<FTransform>& transforms)
	{
		UClass* const componentClass =
			type.ComponentClass ? type.ComponentClass.Get() : UFoliageInstancedStaticMeshComponent::StaticClass();
		auto* const component =
			NewObject<UFoliageInstancedStaticMeshComponent>(&actor, componentClass, type.GetFName(), RF_WasLoaded);
		component->SetupAttachment(actor.GetRootComponent());
		component->SetMobility(EComponentMobility::Static);
		component->SetStaticMesh(type.Mesh);
		component->OverrideMaterials = type.OverrideMaterials;
		component->SetCastShadow(type.CastShadow);
		for (FTransform& transform : transforms)
		{
			transform.AddToTranslation(-actor.GetActorLocation());
		}
		component->AddInstances(transforms, false);
		actor.AddFoliageInfo(&type, component);
	}

	void AddStreamingLevels()
	{
		const FContentValue* const levels = Body.Find(TEXT("levels"));
		for (const FContentValue& level : levels ? levels->GetElements() : TArray<FContentValue>())
		{
			CheckContentWords(level, {TEXT("alwaysLoaded"), TEXT("location"), TEXT("rotation"), TEXT("scale")}, Errors);
			CheckMap(level, level.GetKey());
			const bool isAlwaysLoaded = level.FindText(TEXT("alwaysLoaded")) == TEXT("true");
			ULevelStreaming* const streaming = NewObject<ULevelStreaming>(
				World, isAlwaysLoaded ? ULevelStreamingAlwaysLoaded::StaticClass() : ULevelStreamingDynamic::StaticClass());
			streaming->SetWorldAsset(TSoftObjectPtr<UWorld>(FSoftObjectPath(level.GetKey())));
			streaming->LevelTransform = ReadTransform(level, Errors);
			World->AddStreamingLevel(streaming);
		}
	}

	void CheckMap(const FContentValue& where, FString name) const
	{
		if (!FindMap(name))
		{
			Errors.Add(where, ExplainMissingMap(name));
		}
	}

	void AddCells()
	{
		const FContentValue* const cells = Body.Find(TEXT("cells"));
		if (!cells)
		{
			return;
		}
		const FContentValue* const hashName = Body.Find(TEXT("cellHash"));
		UClass* hashClass = hashName ? FindContentClass(*hashName, Errors) : nullptr;
		if (hashClass && !hashClass->IsChildOf<UWorldPartitionRuntimeHash>())
		{
			Errors.Add(*hashName, FString::Printf(TEXT("%s is not a WorldPartitionRuntimeHash"), *hashClass->GetName()));
			hashClass = nullptr;
		}
		if (!hashClass)
		{
			hashClass = GetDefault<UWorldPartition>()->RuntimeHashClass.LoadSynchronous();
		}
		UWorldPartition* const partition = NewObject<UWorldPartition>(World, TEXT("WorldPartition"));
		UWorldPartitionRuntimeHash* const hash = NewObject<UWorldPartitionRuntimeHash>(
			partition, hashClass ? hashClass : UWorldPartitionRuntimeSpatialHash::StaticClass());
		for (const FContentValue& values : cells->GetElements())
		{
			UWorldPartitionRuntimeCell* const cell = NewObject<UWorldPartitionRuntimeCell>(partition, FName(*values.GetKey()));
			CheckContentWords(values, {TEXT("map"), TEXT("grid"), TEXT("range"), TEXT("lod"), TEXT("min"), TEXT("max")}, Errors);
			CheckMap(values, values.FindText(TEXT("map")));
			cell->LevelPackage = FName(*values.FindText(TEXT("map")));
			cell->Grid = FCString::Atoi(*values.FindText(TEXT("grid")));
			if (const FContentValue* const range = values.Find(TEXT("range")))
			{
				cell->LoadingRange = FCString::Atof(*range->GetText());
			}
			cell->bIsHLOD = values.FindText(TEXT("lod")) == TEXT("true");
			cell->ContentBounds = FBox(ReadVector(values, TEXT("min"), FVector::ZeroVector, Errors),
				ReadVector(values, TEXT("max"), FVector::ZeroVector, Errors));
			hash->AddCell(cell);
		}
		partition->SetRuntimeHash(hash);
		World->SetWorldPartition(partition);
	}

	const FContentValue& Body;
	FContentErrors& Errors;
	UWorld* World;
	ULevel* Level;
	TArray<FPlaced> Actors;
};

namespace
{
	UObject* LoadMap(UPackage* package, FName name, const FContentValue& body, FContentErrors& errors)
	{
		return FMapBuilder(package, name, body, errors).Build();
	}

	const FAssetLoaderRegistration MapLoader(TEXT("Map"), &LoadMap, TEXT("/Script/Engine.World"));
}

static bool IsMap(const FContentDeclaration* declaration)
{
	return declaration && declaration->Body.FindText(TEXT("type")) == TEXT("Map");
}

bool FindMap(FString& name)
{
	TArray<const FContentDeclaration*> found;
	if (FPackageName::IsShortPackageName(name))
	{
		FContentCatalog::Get().FindByAssetName(FName(*name), found);
	}
	else
	{
		found.Add(FContentCatalog::Get().Find(FName(*name)));
	}
	const auto* const map = found.FindByPredicate(&IsMap);
	name = map ? (*map)->PackageName.ToString() : name;
	return map != nullptr;
}

FString ExplainMissingMap(const FString& name)
{
	TArray<FString> maps;
	for (const TUniquePtr<FContentDeclaration>& declaration : FContentCatalog::Get().GetAll())
	{
		if (IsMap(declaration.Get()))
		{
			maps.Add(declaration->AssetName.ToString());
		}
	}
	return FString::Printf(TEXT("there is no map %s%s"), *name, *SuggestName(name, maps));
}

UWorld* MakeWorldFromMap(FName packageName)
{
	const FContentDeclaration* const map = FContentCatalog::Get().Find(packageName);
	if (!IsMap(map))
	{
		return nullptr;
	}
	// If the map is already loaded, adds a numbered prefix to make the package name unique.
	FString name = packageName.ToString();
	for (int32 number = 1; IsValid(FindPackage(*name)); ++number)
	{
		const int32 slash = packageName.ToString().Find(TEXT("/"), ESearchCase::CaseSensitive, ESearchDir::FromEnd) + 1;
		name = packageName.ToString().Left(slash) + FString::Printf(TEXT("PIE_%d_"), number) + packageName.ToString().Mid(slash);
	}
	FContentErrors errors(map->Source);
	return FMapBuilder(CreatePackage(*name), map->AssetName, map->Body, errors).Build();
}

bool FPlacedActor::ReadMember(const TCHAR* member, void* out_value) const
{
	const FContentValue* const value = Values.Find(member);
	const FProperty* const property = Class->FindPropertyByName(member);
	FContentErrors errors(Path.ToString());
	return value && property && ImportContentValue(property, out_value, nullptr, *value, errors);
}

static void ForEachActorOfMap(const FString& packageName, const FTransform& levelTransform, const UClass& actorClass,
	TFunctionRef<void(const FPlacedActor&)> visit)
{
	const FContentDeclaration* const map = FContentCatalog::Get().Find(FName(*UWorld::RemovePIEPrefix(packageName)));
	const FContentValue* const actors = IsMap(map) ? map->Body.Find(TEXT("actors")) : nullptr;
	if (!actors)
	{
		return;
	}
	FContentErrors errors(map->Source);
	for (const FContentValue& values : actors->GetElements())
	{
		const FContentValue* const className = values.Find(TEXT("class"));
		UClass* const type = className ? FindContentClass(*className, errors) : nullptr;
		if (type && type->IsChildOf(&actorClass))
		{
			const FString path =
				FString::Printf(TEXT("%s.%s:PersistentLevel.%s"), *packageName, *map->AssetName.ToString(), *values.GetKey());
			const FVector location = ReadVector(values, TEXT("location"), FVector::ZeroVector, errors);
			visit({FSoftObjectPath(path), type, levelTransform.TransformPosition(location), values});
		}
	}
}

void ForEachPlacedActor(const UWorld& world, const UClass& actorClass, TFunctionRef<void(const FPlacedActor&)> visit)
{
	ForEachActorOfMap(world.GetPackage()->GetName(), FTransform::Identity, actorClass, visit);
	for (const ULevelStreaming* const streaming : world.GetStreamingLevels())
	{
		if (streaming)
		{
			ForEachActorOfMap(streaming->GetWorldAssetPackageFName().ToString(), streaming->LevelTransform, actorClass, visit);
		}
	}
	const UWorldPartition* const partition = world.GetWorldPartition();
	if (partition && partition->GetRuntimeHash())
	{
		partition->GetRuntimeHash()->ForEachStreamingCells(
			[&](const UWorldPartitionRuntimeCell* cell)
			{
				if (!cell->GetIsHLOD())
				{
					ForEachActorOfMap(cell->LevelPackage.ToString(), FTransform::Identity, actorClass, visit);
				}
				return true;
			});
	}
}
