#include "Power/QPBuildableWire.h"

#include "Buildables/QPBuildEffectSettings.h"
#include "Buildables/QPMaterialEffect_Build.h"
#include "Components/StaticMeshComponent.h"
#include "Engine/Canvas.h"
#include "Holograms/Logistics/QPWireHologram.h"
#include "Net/Replication.h"
#include "Power/QPCircuit.h"
#include "Power/QPCircuitConnectionComponent.h"
#include "Power/QPCircuitSubsystem.h"
#include "Saving/SaveCustomVersion.h"
#include "VarnholtLog.h"

AQPBuildableWire::AQPBuildableWire()
{
	NetDormancy = DORM_DormantAll;
	mHologramClass = AQPWireHologram::StaticClass();
}

void AQPBuildableWire::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildableWire, mConnections);
	DOREPLIFETIME(AQPBuildableWire, mConnectionLocations);
}

TSoftClassPtr<UQPMaterialEffect_Build> AQPBuildableWire::GetBuildEffectTemplate_Implementation() const
{
	return UQPBuildEffectSettings::Get()->mWireBuildEffect;
}

void AQPBuildableWire::BeginPlay()
{
	Super::BeginPlay();
	OnRep_Connections();
}

void AQPBuildableWire::Dismantle_Implementation()
{
	Super::Dismantle_Implementation();
	Disconnect();
}

void AQPBuildableWire::Destroyed()
{
	if (HasAuthority() && IsConnected())
	{
		Disconnect();
	}
	Super::Destroyed();
}

void AQPBuildableWire::Serialize(FArchive& archive)
{
	archive.UsingCustomVersion(FSaveCustomVersion::GUID);
	Super::Serialize(archive);
	if (!archive.IsSaveGame())
	{
		return;
	}
	for (TWeakObjectPtr<UQPCircuitConnectionComponent>& connection : mConnections)
	{
		UObject* object = connection.Get();
		archive << object;
		connection = Cast<UQPCircuitConnectionComponent>(object);
	}
	const int32 version = archive.CustomVer(FSaveCustomVersion::GUID);
	if (archive.IsLoading() && version >= FSaveCustomVersion::EndsOfWires && version < FSaveCustomVersion::StrandsOfWires)
	{
		// Old saves also contain the locations of both ends of the wire. They are skipped, because the connections determine these
		// locations.
		FVector ends[2];
		archive << ends[0] << ends[1];
	}
}

// Connecting and disconnecting the wire

bool AQPBuildableWire::Connect(UQPCircuitConnectionComponent* first, UQPCircuitConnectionComponent* second)
{
	if (!HasAuthority())
	{
		return true;
	}
	if (!IsValid(first) || !IsValid(second))
	{
		UE_LOG(LogCircuit, Warning, TEXT("%s::Connect, One of the connections is invalid."), *GetName());
		return false;
	}
	AQPCircuitSubsystem* const subsystem = AQPCircuitSubsystem::Get(GetWorld());
	if (!subsystem)
	{
		UE_LOG(LogCircuit, Warning, TEXT("%s::Connect, No subsystem found."), *GetName());
		return false;
	}
	if (mConnections[0] == first && mConnections[1] == second)
	{
		return true;
	}
	mConnections[0] = first;
	mConnections[1] = second;
	MarkChanged(mConnections);
	first->AddConnection(this);
	second->AddConnection(this);
	subsystem->ConnectComponents(first, second);
	OnRep_Connections();
	return true;
}

void AQPBuildableWire::Disconnect()
{
	if (!HasAuthority())
	{
		return;
	}
	UQPCircuitConnectionComponent* const first = mConnections[0].Get();
	UQPCircuitConnectionComponent* const second = mConnections[1].Get();
	mConnections[0] = nullptr;
	mConnections[1] = nullptr;
	MarkChanged(mConnections);
	for (UQPCircuitConnectionComponent* const connection : {first, second})
	{
		if (connection)
		{
			connection->RemoveConnection(this);
		}
	}
	if (first && second)
	{
		if (AQPCircuitSubsystem* const subsystem = AQPCircuitSubsystem::Get(GetWorld()))
		{
			subsystem->DisconnectComponents(first, second);
		}
		else
		{
			UE_LOG(LogCircuit, Verbose, TEXT("%s::Disconnect, No subsystem found."), *GetName());
		}
	}
}

UQPCircuitConnectionComponent* AQPBuildableWire::GetConnection(int32 index) const
{
	return index == 0 || index == 1 ? mConnections[index].Get() : nullptr;
}

FVector AQPBuildableWire::GetConnectionLocation(int32 index) const
{
	return index == 0 || index == 1 ? mConnectionLocations[index] : GetActorLocation();
}

UQPCircuitConnectionComponent* AQPBuildableWire::GetOppositeConnection(const UQPCircuitConnectionComponent* connection) const
{
	check(connection);
	UQPCircuitConnectionComponent* const first = mConnections[0].Get();
	UQPCircuitConnectionComponent* const second = mConnections[1].Get();
	return first && second ? (connection == first ? second : first) : nullptr;
}

// Strands: the single lines of a wire, each with its own mesh

void AQPBuildableWire::OnRep_Connections()
{
	for (int32 end = 0; end < 2; ++end)
	{
		if (const UQPCircuitConnectionComponent* const connection = mConnections[end].Get())
		{
			mConnectionLocations[end] = connection->GetComponentLocation();
		}
		else if (mConnectionLocations[end].IsZero())
		{
			mConnectionLocations[end] = GetActorLocation();
		}
	}
	mCachedLength = float(FVector::Dist(mConnectionLocations[0], mConnectionLocations[1]));
	DestroyWireInstances();
	if (mConnections[0].IsValid() && mConnections[1].IsValid())
	{
		CreateWireInstancesBetweenConnections(mWireInstances, mConnections[0].Get(), mConnections[1].Get(), GetActorTransform());
	}
	UpdateWireMeshes();
	// The new meshes need the customization data of the wire, such as its colors.
	ApplyMeshPrimitiveData(GetCustomizationData_Native());
}

void AQPBuildableWire::UpdateWireMeshes()
{
	for (FWireInstance& instance : mWireInstances)
	{
		if (!IsValid(instance.WireMesh.Get()))
		{
			instance.WireMesh = CreateNewWireMesh();
		}
		UpdateWireInstanceMesh(instance);
	}
}

void AQPBuildableWire::DestroyWireInstances()
{
	for (const FWireInstance& instance : mWireInstances)
	{
		if (IsValid(instance.WireMesh.Get()))
		{
			instance.WireMesh->DestroyComponent();
		}
	}
	mWireInstances.Empty();
}

FWireInstance AQPBuildableWire::CreateWireInstance(
	const FVector& firstLocation, const FVector& secondLocation, const FTransform& wireTransform)
{
	FWireInstance instance;
	instance.Locations[0] = firstLocation;
	instance.Locations[1] = secondLocation;
	for (int32 end = 0; end < 2; ++end)
	{
		instance.CachedRelativeLocations[end] = wireTransform.InverseTransformPosition(instance.Locations[end]);
	}
	return instance;
}

/** Attachment points in world space. Empty if wires end at the component itself. */
static TArray<FVector> GetPlacesForWires(const UQPCircuitConnectionComponent* connection)
{
	TArray<FVector> places = connection->GetWireConnectionLocations();
	for (FVector& place : places)
	{
		place = connection->GetComponentTransform().TransformPosition(place);
	}
	return places;
}

/**
 * Pairs the attachment points of two connections. Each pair is later connected by one strand of the wire.
 *
 * Each point of `second` chooses the point of `first` whose strand is most parallel to `direction`. If two points choose the same one, the
 * better match keeps it. The other point chooses again.
 */
static TArray<TPair<int32, int32>> PairPlaces(
	const TArray<FVector>& first, const TArray<FVector>& second, const FVector& direction)
{
	struct FMatch
	{
		int32 First;
		int32 Second;
		double Score;
	};
	TArray<FMatch> matches;
	TArray<int32> waiting;
	for (int32 index = 0; index < second.Num(); ++index)
	{
		waiting.Add(index);
	}
	for (int32 next = 0; next < waiting.Num(); ++next)
	{
		const int32 seeker = waiting[next];
		FMatch best{INDEX_NONE, seeker, 0};
		for (int32 place = 0; place < first.Num(); ++place)
		{
			const double score = direction | (second[seeker] - first[place]).GetSafeNormal();
			if (best.First != INDEX_NONE && score <= best.Score)
			{
				continue;
			}
			FMatch* const taken = matches.FindByPredicate([place](const FMatch& match) { return match.First == place; });
			if (!taken)
			{
				best = {place, seeker, score};
			}
			else if (score > taken->Score)
			{
				waiting.Add(taken->Second);
				taken->Second = seeker;
				taken->Score = score;
				best.First = INDEX_NONE;
				break;
			}
		}
		if (best.First != INDEX_NONE)
		{
			matches.Add(best);
		}
	}
	TArray<TPair<int32, int32>> pairs;
	for (const FMatch& match : matches)
	{
		pairs.Add({match.First, match.Second});
	}
	return pairs;
}

void AQPBuildableWire::CreateWireInstancesBetweenConnections(TArray<FWireInstance>& out_instances,
	const UQPCircuitConnectionComponent* first, const UQPCircuitConnectionComponent* second, const FTransform& wireTransform)
{
	if (!IsValid(first) || !IsValid(second))
	{
		const auto getName = [](const UObject* object) { return object ? object->GetName() : FString(TEXT("NULL")); };
		UE_LOG(LogGame, Error,
			TEXT("AQPBuildableWire::CreateWireInstancesBetweenConnections - Can't create wire instances between connections: "
				 "\"%s\" and \"%s\""),
			*getName(first), *getName(second));
		return;
	}
	const TArray<FVector> firstPlaces = GetPlacesForWires(first);
	const TArray<FVector> secondPlaces = GetPlacesForWires(second);
	const FVector firstLocation = first->GetComponentLocation();
	const FVector secondLocation = second->GetComponentLocation();
	const auto add = [&](const FVector& from, const FVector& to)
	{ out_instances.Add(CreateWireInstance(from, to, wireTransform)); };

	if (firstPlaces.IsEmpty() && secondPlaces.IsEmpty())
	{
		add(firstLocation, secondLocation);
	}
	else if (firstPlaces.IsEmpty())
	{
		for (const FVector& place : secondPlaces)
		{
			add(firstLocation, place);
		}
	}
	else if (secondPlaces.IsEmpty())
	{
		for (const FVector& place : firstPlaces)
		{
			add(place, secondLocation);
		}
	}
	else
	{
		const AActor* const firstOwner = first->GetOwner();
		const AActor* const secondOwner = second->GetOwner();
		const FVector direction = (secondOwner->GetActorLocation() - firstOwner->GetActorLocation() +
								   secondOwner->GetActorForwardVector() + secondOwner->GetActorRightVector())
									  .GetSafeNormal();
		for (const auto& [from, to] : PairPlaces(firstPlaces, secondPlaces, direction))
		{
			add(firstPlaces[from], secondPlaces[to]);
		}
	}
}

void AQPBuildableWire::UpdateWireInstanceMesh(const FWireInstance& instance)
{
	const FVector course = instance.Locations[1] - instance.Locations[0];
	if (course.IsZero())
	{
		UE_LOG(LogFactory, Warning,
			TEXT("AQPBuildableWire::UpdateWireInstanceMesh, failed to update wire mesh because the wires length was zero."));
		return;
	}
	UStaticMeshComponent* const mesh = instance.WireMesh;
	if (!IsValid(mesh))
	{
		return;
	}
	// The mesh is 1 m long. Its material adds the sag.
	const double length = course.Size() * 0.01;
	constexpr float Sag = -48;
	if (mesh->IsRegistered())
	{
		mesh->UnregisterComponent();
	}
	mesh->SetWorldLocationAndRotation(instance.Locations[0] + course / 2, course.ToOrientationQuat());
	mesh->SetWorldScale3D(FVector(length, 1, 1));
	mesh->RegisterComponent();
	const float values[] = {float(length), 0, 0, Sag};
	for (int32 index = 0; index < 4; ++index)
	{
		mesh->SetCustomPrimitiveDataFloat(CustomizationValue::Extra + index, values[index]);
	}
}

UStaticMeshComponent* AQPBuildableWire::CreateNewWireMesh()
{
	if (!mWireMesh)
	{
		UE_LOG(LogGame, Error, TEXT("AQPBuildableWire::CreateNewWireMesh - Wire Mesh is not set."));
		return nullptr;
	}
	UStaticMeshComponent* const mesh = NewObject<UStaticMeshComponent>(this);
	mesh->SetupAttachment(RootComponent);
	mesh->SetStaticMesh(mWireMesh);
	mesh->SetMobility(EComponentMobility::Static);
	mesh->SetCollisionProfileName(TEXT("WireMesh"));
	mesh->SetCastShadow(false);
	mesh->SetCachedMaxDrawDistance(30000);
	mesh->ComponentTags.Add(GetWireMeshTag());
	return mesh;
}

TArray<UStaticMeshComponent*> AQPBuildableWire::GetWireInstanceMeshes() const
{
	TArray<UStaticMeshComponent*> meshes;
	for (const FWireInstance& instance : mWireInstances)
	{
		if (IsValid(instance.WireMesh.Get()))
		{
			meshes.Add(instance.WireMesh);
		}
	}
	return meshes;
}

const FWireInstance* AQPBuildableWire::GetWireInstanceForMeshComponent(const UStaticMeshComponent* mesh) const
{
	return IsValid(mesh)
			   ? mWireInstances.FindByPredicate([mesh](const FWireInstance& instance) { return instance.WireMesh == mesh; })
			   : nullptr;
}

void AQPBuildableWire::StartIsLookedAtForDismantle_Implementation(AQPCharacterPlayer* byCharacter)
{
	UpdateWireMeshes();
	Super::StartIsLookedAtForDismantle_Implementation(byCharacter);
}

void AQPBuildableWire::DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos)
{
	const auto getName = [](const TWeakObjectPtr<UQPCircuitConnectionComponent>& connection)
	{ return connection.IsValid() ? connection->GetName() : FString(TEXT("nullptr")); };
	FDisplayDebugManager& lines = canvas->DisplayDebugManager;
	lines.DrawString(GetName());
	lines.DrawString(IsConnected() ? FString::Printf(TEXT("%s - %s\n"), *getName(mConnections[0]), *getName(mConnections[1]))
								   : FString(TEXT("Not connected\n")));
}
