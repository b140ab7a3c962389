#include "Engine/CollisionProfile.h"

#include "CollisionQueryParams.h"
#include "HAL/CriticalSection.h"
#include "Logging/LogMacros.h"
#include "Misc/ScopeLock.h"
#include "PhysicsEngine/BodyInstance.h"
#include "UObject/Class.h"

DEFINE_LOG_CATEGORY_STATIC(LogCollisionProfile, Log, All);

namespace
{
	/** A collision profile that components use by default. It exists even if the configuration does not contain it. */
	struct FBuiltInProfile
	{
		const TCHAR* Name;
		ECollisionEnabled::Type Enabled;
		ECollisionChannel ObjectType;
		ECollisionResponse Response;
	};
	constexpr FBuiltInProfile BuiltInProfiles[] = {
		{TEXT("NoCollision"), ECollisionEnabled::NoCollision, ECC_WorldStatic, ECR_Ignore},
		{TEXT("BlockAll"), ECollisionEnabled::QueryAndPhysics, ECC_WorldStatic, ECR_Block},
		{TEXT("BlockAllDynamic"), ECollisionEnabled::QueryAndPhysics, ECC_WorldDynamic, ECR_Block},
		{TEXT("OverlapAll"), ECollisionEnabled::QueryOnly, ECC_WorldStatic, ECR_Overlap},
		{TEXT("OverlapAllDynamic"), ECollisionEnabled::QueryOnly, ECC_WorldDynamic, ECR_Overlap},
	};
	constexpr const TCHAR* EngineChannels[] = {TEXT("WorldStatic"), TEXT("WorldDynamic"), TEXT("Pawn"), TEXT("Visibility"),
		TEXT("Camera"), TEXT("PhysicsBody"), TEXT("Vehicle"), TEXT("Destructible")};
}

UCollisionProfile* UCollisionProfile::Get()
{
	return GetMutableDefault<UCollisionProfile>();
}

void UCollisionProfile::PostInitProperties()
{
	Super::PostInitProperties();
	LoadProfileConfig();
}

void UCollisionProfile::LoadProfileConfig()
{
	for (int32 channel = 0; channel < ECC_MAX; ++channel)
	{
		ChannelNames[channel] = channel < int32(UE_ARRAY_COUNT(EngineChannels))
									? FName(EngineChannels[channel])
									: FName(*FString::Printf(TEXT("Channel%d"), channel));
	}
	DefaultResponses.SetAllChannels(ECR_Block);
	StaticObjectTypes = 1u << ECC_WorldStatic;
	for (const FCustomChannelSetup& setup : DefaultChannelResponses)
	{
		ChannelNames[setup.Channel] = setup.Name;
		DefaultResponses.SetResponse(setup.Channel, setup.DefaultResponse);
		StaticObjectTypes |= uint32(setup.bStaticObject) << setup.Channel;
	}

	ProfilesByName.Empty();
	for (const FBuiltInProfile& builtIn : BuiltInProfiles)
	{
		FCollisionResponseTemplate& profile = ProfilesByName.Add(builtIn.Name);
		profile.Name = builtIn.Name;
		profile.CollisionEnabled = builtIn.Enabled;
		profile.ObjectType = builtIn.ObjectType;
		profile.ResponseToChannels.SetAllChannels(builtIn.Response);
	}
	for (FCollisionResponseTemplate profile : Profiles)
	{
		profile.ObjectType = FindChannel(profile.ObjectTypeName);
		if (profile.ObjectType == ECC_MAX)
		{
			UE_LOG(LogCollisionProfile, Warning, TEXT("Profile %s has the unknown object type %s"), *profile.Name.ToString(),
				*profile.ObjectTypeName.ToString());
			continue;
		}
		profile.ResponseToChannels =
			profile.OtherResponses == ECR_MAX ? DefaultResponses : FCollisionResponseContainer(profile.OtherResponses);
		for (const FResponseChannel& response : profile.CustomResponses)
		{
			const ECollisionChannel channel = FindChannel(response.Channel);
			if (channel == ECC_MAX)
			{
				UE_LOG(LogCollisionProfile, Warning, TEXT("Profile %s answers the unknown channel %s"), *profile.Name.ToString(),
					*response.Channel.ToString());
				continue;
			}
			profile.ResponseToChannels.SetResponse(channel, response.Response);
		}
		ProfilesByName.Add(profile.Name, profile);
	}
}

const FCollisionResponseTemplate* UCollisionProfile::FindProfile(FName name) const
{
	const FCollisionResponseTemplate* const profile = ProfilesByName.Find(name);
	if (!profile)
	{
		static FCriticalSection Lock;
		static TSet<FName> Reported;
		FScopeLock lock(&Lock);
		bool known = false;
		Reported.Add(name, &known);
		UE_CLOG(!known, LogCollisionProfile, Warning, TEXT("There is no collision profile %s"), *name.ToString());
	}
	return profile;
}

ECollisionChannel UCollisionProfile::FindChannel(FName name) const
{
	for (int32 channel = 0; channel < ECC_MAX; ++channel)
	{
		if (ChannelNames[channel] == name)
		{
			return ECollisionChannel(channel);
		}
	}
	return ECC_MAX;
}

void FBodyInstance::SetCollisionProfileName(FName name)
{
	if (const FCollisionResponseTemplate* const profile = UCollisionProfile::Get()->FindProfile(name))
	{
		CollisionProfileName = name;
		CollisionEnabled = profile->CollisionEnabled;
		ObjectType = profile->ObjectType;
		CollisionResponses = profile->ResponseToChannels;
	}
}

FCollisionObjectQueryParams::FCollisionObjectQueryParams(InitType type)
{
	const uint32 staticTypes = UCollisionProfile::Get()->GetStaticObjectTypes();
	ObjectTypesToQuery = type == AllStaticObjects ? staticTypes : type == AllDynamicObjects ? ~staticTypes : ~0u;
}
