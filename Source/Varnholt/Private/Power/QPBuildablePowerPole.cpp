#include "Power/QPBuildablePowerPole.h"

#include "Blueprint/UserWidget.h"
#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "Components/WidgetComponent.h"
#include "Engine/World.h"
#include "Holograms/Logistics/QPPowerPoleHologram.h"
#include "Interface/QPPoleConnectionsWidget.h"
#include "Net/Replication.h"
#include "Power/QPPowerConnectionComponent.h"

AQPBuildablePowerPole::AQPBuildablePowerPole()
{
	mHologramClass = AQPPowerPoleHologram::StaticClass();
	mMeshComponentProxy = CreateDefaultSubobject<UQPColoredInstanceMeshProxy>(TEXT("PoleMeshProxy"));
	mMeshComponentProxy->SetupAttachment(RootComponent);
	mMeshComponentProxy->SetGenerateOverlapEvents(false);
}

void AQPBuildablePowerPole::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildablePowerPole, mHasPower);
}

void AQPBuildablePowerPole::BeginPlay()
{
	Super::BeginPlay();
	ForEachComponent<UQPPowerConnectionComponent>(false,
		[this](UQPPowerConnectionComponent* connection)
		{
			connection->mOnConnectionChanged.AddUObject(this, &AQPBuildablePowerPole::OnPowerConnectionChanged);
			if (HasAuthority())
			{
				connection->mOnHasPowerChanged.BindUObject(this, &AQPBuildablePowerPole::OnConnectionHasPowerChanged);
				OnConnectionHasPowerChanged(connection->HasPower());
			}
			mPowerConnections.Add(connection);
		});
	check(mPowerConnections.Num() > 0);
}

void AQPBuildablePowerPole::Dismantle_Implementation()
{
	Super::Dismantle_Implementation();
	HideConnectionFeedback();
}

TArray<UQPPowerConnectionComponent*> AQPBuildablePowerPole::GetPowerConnections() const
{
	return TArray<UQPPowerConnectionComponent*>(mPowerConnections);
}

UQPPowerCircuit* AQPBuildablePowerPole::GetPowerCircuit() const
{
	return mPowerConnections[0]->GetPowerCircuit();
}

void AQPBuildablePowerPole::OnConnectionHasPowerChanged(bool hasPower)
{
	if (hasPower != mHasPower)
	{
		mHasPower = hasPower;
		MarkChanged(mHasPower);
		OnHasPowerChanged(hasPower);
	}
}

void AQPBuildablePowerPole::OnPowerConnectionChanged(UQPCircuitConnectionComponent* connection)
{
	if (HasAuthority())
	{
		OnConnectionHasPowerChanged(CastChecked<UQPPowerConnectionComponent>(connection)->HasPower());
	}
	MarkConnectionsDirty();
}

void AQPBuildablePowerPole::MarkConnectionsDirty()
{
	if (HasAuthority())
	{
		ForceNetUpdate();
	}
}

// Display while a player attaches a wire

void AQPBuildablePowerPole::StartIsLookedAtForConnection(
	AQPCharacterPlayer* byCharacter, UQPCircuitConnectionComponent* overlappingConnection)
{
	Super::StartIsLookedAtForConnection(byCharacter, overlappingConnection);
	ShowConnectionFeedback(overlappingConnection);
}

void AQPBuildablePowerPole::StopIsLookedAtForConnection(AQPCharacterPlayer* byCharacter)
{
	Super::StopIsLookedAtForConnection(byCharacter);
	HideConnectionFeedback();
}

void AQPBuildablePowerPole::ShowConnectionFeedback(UQPCircuitConnectionComponent* connection)
{
	HideConnectionFeedback();
	constexpr double Height = 200;
	mConnectionsWidgetComponent = NewObject<UWidgetComponent>(this, TEXT("ConnectionWidget"));
	mConnectionsWidgetComponent->SetupAttachment(RootComponent);
	mConnectionsWidgetComponent->SetWorldLocation(connection->GetComponentLocation() + FVector::UpVector * Height);
	// The widget is no obstacle, and does not enlarge the pole's bounds.
	mConnectionsWidgetComponent->SetCollisionEnabled(ECollisionEnabled::NoCollision);
	mConnectionsWidgetComponent->RegisterComponent();
	if (mConnectionWidgetClass && mConnectionWidgetClass->IsChildOf(UQPPoleConnectionsWidget::StaticClass()))
	{
		UQPPoleConnectionsWidget* const widget = CreateWidget<UQPPoleConnectionsWidget>(GetWorld(), mConnectionWidgetClass);
		widget->SetConnection(connection);
		mConnectionsWidgetComponent->SetWidget(widget);
	}
	mConnectionsWidgetComponent->SetVisibility(true, true);
}

void AQPBuildablePowerPole::HideConnectionFeedback()
{
	if (mConnectionsWidgetComponent)
	{
		mConnectionsWidgetComponent->SetVisibility(false, true);
		mConnectionsWidgetComponent->DestroyComponent();
		mConnectionsWidgetComponent = nullptr;
	}
}
