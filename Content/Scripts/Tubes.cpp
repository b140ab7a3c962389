// Player tubes: entrances, boosters and junctions.

#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/SplineComponent.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Pipes/Tubes/QPBuildablePipeHyperBooster.h"
#include "Pipes/Tubes/QPBuildablePipeHyperJunction.h"
#include "Pipes/Tubes/QPPipeConnectionComponentHyper.h"
#include "Pipes/Tubes/QPPipeHyperStart.h"
#include "Player/QPPlayerController.h"
#include "SampleNewsDisplay.h"
#include "Troubles.h"

namespace
{
	/** Called on the server and on the player's client. */
	void StepIn(AQPPipeHyperStart* self, AQPCharacterPlayer* byCharacter, const FUseState&)
	{
		if (!self->HasPower())
		{
			if (LacksPower(*self))
			{
				USampleNewsDisplay::Tell(byCharacter->GetQPPlayerController(), TEXT("The tube has no power"));
			}
		}
		else if (self->HasAuthority() && self->IsProducing())
		{
			byCharacter->GetQPMovementComponent()->EnterPipeHyper(self);
		}
	}
	const FScriptBodyRegistration Enter(TEXT("Tubes.Enter"), MakeScriptBody(&StepIn));

	/** Sets a spline from one connection to the other. Both connections face away from the spline. */
	void Lay(USplineComponent* course, const UQPPipeConnectionComponentBase* from, const UQPPipeConnectionComponentBase* to)
	{
		const double length = FVector::Dist(from->GetRelativeLocation(), to->GetRelativeLocation());
		const FVector in = from->GetRelativeRotation().Vector() * -length;
		const FVector out = to->GetRelativeRotation().Vector() * length;
		course->ClearSplinePoints(false);
		course->AddSplinePointFromData({from->GetRelativeLocation(), in, in}, ESplineCoordinateSpace::Local, false);
		course->AddSplinePointFromData({to->GetRelativeLocation(), out, out}, ESplineCoordinateSpace::Local, true);
	}

	/** Makes the exit straight ahead the usual one, so that players who choose none stay in their tube. */
	void LeadAhead(AQPBuildablePipeHyperJunction* fork)
	{
		TArray<FQPPipeHyperJunctionConnectionInfo> exits = fork->GetConnectionInfoList();
		const auto isUsual = [](const FQPPipeHyperJunctionConnectionInfo& exit) { return exit.bDefaultRoute; };
		const auto isAhead = [fork](const FQPPipeHyperJunctionConnectionInfo& exit)
		{ return exit.Connection == fork->GetConnection1(); };
		if (fork->HasAuthority() && !exits.ContainsByPredicate(isUsual))
		{
			FQPPipeHyperJunctionConnectionInfo* const ahead = exits.FindByPredicate(isAhead);
			ahead->bDefaultRoute = true;
			fork->UpdateConnectionInfo(*ahead);
		}
	}

	const FScriptBodyRegistration LayBooster(TEXT("Tubes.LayBooster"),
		MakeScriptBody([](AQPBuildablePipeHyperBooster* self)
			{ Lay(self->FindComponentByClass<USplineComponent>(), self->GetConnection0(), self->GetConnection1()); }));

	const FScriptBodyRegistration LayFork(
		TEXT("Tubes.LayFork"), MakeScriptBody(
								   [](AQPBuildablePipeHyperJunction* self)
								   {
									   self->JunctionPaths.Reset();
									   TArray<UQPPipeConnectionComponentBase*> exits;
									   self->GetComponents(exits);
									   exits.Remove(self->GetConnection0());
									   for (UQPPipeConnectionComponentBase* const exit : exits)
									   {
										   USplineComponent* const course = NewObject<USplineComponent>(self);
										   course->SetupAttachment(self->GetRootComponent());
										   course->RegisterComponent();
										   Lay(course, self->GetConnection0(), exit);
										   self->JunctionPaths.Add({self->GetConnection0(), exit, course});
									   }
									   LeadAhead(self);
								   }));
}
