#include "Engine/DamageEvents.h"
#include "GameFramework/Actor.h"
#include "GameFramework/Controller.h"

namespace
{
	/** Returns the damage of an explosion at the hit that is closest to its origin. */
	float ScaleByDistance(const FRadialDamageEvent& event, float amount)
	{
		if (event.ComponentHits.IsEmpty())
		{
			return amount;
		}
		double nearest = TNumericLimits<double>::Max();
		for (const FHitResult& hit : event.ComponentHits)
		{
			nearest = FMath::Min(nearest, FVector::Dist(event.Origin, hit.ImpactPoint));
		}
		return FMath::Lerp(event.Params.MinimumDamage, amount, event.Params.GetDamageScale(float(nearest)));
	}
}

float AActor::TakeDamage(float amount, const FDamageEvent& damageEvent, AController* eventInstigator, AActor* damageCauser)
{
	const UDamageType* const type =
		damageEvent.DamageTypeClass ? damageEvent.DamageTypeClass.GetDefaultObject() : GetDefault<UDamageType>();
	if (damageEvent.IsOfType(FRadialDamageEvent::ClassID))
	{
		amount = ScaleByDistance(static_cast<const FRadialDamageEvent&>(damageEvent), amount);
	}
	if (amount == 0.f)
	{
		return 0.f;
	}
	if (damageEvent.IsOfType(FPointDamageEvent::ClassID))
	{
		const FPointDamageEvent& point = static_cast<const FPointDamageEvent&>(damageEvent);
		const FHitResult& hit = point.HitInfo;
		ReceivePointDamage(amount, type, hit.ImpactPoint, hit.ImpactNormal, hit.GetComponent(), hit.BoneName, point.ShotDirection,
			eventInstigator, damageCauser, hit);
		OnTakePointDamage.Broadcast(this, amount, eventInstigator, hit.ImpactPoint, hit.GetComponent(), hit.BoneName,
			point.ShotDirection, type, damageCauser);
	}
	else if (damageEvent.IsOfType(FRadialDamageEvent::ClassID))
	{
		const FRadialDamageEvent& radial = static_cast<const FRadialDamageEvent&>(damageEvent);
		const FHitResult hit = radial.ComponentHits.IsEmpty() ? FHitResult() : radial.ComponentHits[0];
		ReceiveRadialDamage(amount, type, radial.Origin, hit, eventInstigator, damageCauser);
		OnTakeRadialDamage.Broadcast(this, amount, type, radial.Origin, hit, eventInstigator, damageCauser);
	}
	ReceiveAnyDamage(amount, type, eventInstigator, damageCauser);
	OnTakeAnyDamage.Broadcast(this, amount, type, eventInstigator, damageCauser);
	return amount;
}

bool AActor::CanBeBaseForCharacter(APawn*) const
{
	return true;
}
