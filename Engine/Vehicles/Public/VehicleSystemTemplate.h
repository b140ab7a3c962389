#pragma once

namespace Chaos
{
	/**
	 * Base class for parts of a vehicle. Each part has a pointer to its configuration, which must exist as long as the part. If the
	 * configuration is changed, the new values are used from the next physics step on.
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
