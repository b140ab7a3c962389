#pragma once

namespace Chaos
{
	/** A part of a vehicle at work, and the set-up that it works by. Changes of the set-up act in the next step; it must outlive the part. */
	template <typename ConfigType>
	class TVehicleSystem
	{
	public:
		explicit TVehicleSystem(ConfigType* config) : SetupPtr(config) {}

		const ConfigType& Setup() const { return *SetupPtr; }
		ConfigType& AccessSetup() { return *SetupPtr; }

		ConfigType* SetupPtr;
	};
}
