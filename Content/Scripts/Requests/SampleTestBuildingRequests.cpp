#include "SampleTestBuildingRequests.h"

#include "Cheats/QPBuildableCheatFluidSink.h"
#include "Cheats/QPBuildableCheatFluidSpawner.h"
#include "Cheats/QPBuildableCheatItemSpawner.h"

void USampleTestBuildingRequests::Server_SetSource_Implementation(TSubclassOf<UQPItemDescriptor> item)
{
	if (AQPBuildableCheatItemSpawner* const items = GetOpened<AQPBuildableCheatItemSpawner>())
	{
		items->SetItemDescriptor(item);
	}
	else if (AQPBuildableCheatFluidSpawner* const fluids = GetOpened<AQPBuildableCheatFluidSpawner>())
	{
		fluids->SetResourceType(item);
	}
}

void USampleTestBuildingRequests::Server_SetEnabled_Implementation(bool isEnabled)
{
	if (AQPBuildableCheatFluidSpawner* const source = GetOpened<AQPBuildableCheatFluidSpawner>())
	{
		source->SetEnabled(isEnabled);
	}
	else if (AQPBuildableCheatFluidSink* const sink = GetOpened<AQPBuildableCheatFluidSink>())
	{
		sink->SetEnabled(isEnabled);
	}
}

void USampleTestBuildingRequests::Server_SetRate_Implementation(float rate)
{
	constexpr float SecondsPerMinute = 60.f;
	if (AQPBuildableCheatItemSpawner* const items = GetOpened<AQPBuildableCheatItemSpawner>())
	{
		items->SetItemRateLimit(rate);
	}
	else if (AQPBuildableCheatFluidSpawner* const source = GetOpened<AQPBuildableCheatFluidSpawner>())
	{
		source->SetSpawnRate(rate / SecondsPerMinute);
	}
	else if (AQPBuildableCheatFluidSink* const sink = GetOpened<AQPBuildableCheatFluidSink>())
	{
		sink->SetSinkRate(rate / SecondsPerMinute);
	}
}

void USampleTestBuildingRequests::Server_SetPressure_Implementation(float pressure)
{
	if (AQPBuildableCheatFluidSpawner* const source = GetOpened<AQPBuildableCheatFluidSpawner>())
	{
		source->SetPressure(pressure);
	}
	else if (AQPBuildableCheatFluidSink* const sink = GetOpened<AQPBuildableCheatFluidSink>())
	{
		sink->SetMinimumPressure(pressure);
	}
}

void USampleTestBuildingRequests::Server_SetMinimumContent_Implementation(float content)
{
	if (AQPBuildableCheatFluidSink* const sink = GetOpened<AQPBuildableCheatFluidSink>())
	{
		sink->SetMinimumContent(content);
	}
}
