#pragma once

namespace Chaos
{
	/**
	 * A part of a vehicle, with its configuration. Changes to the configuration take effect in the next step. It has to outlive the part.
	 */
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
