#pragma once

class UObject;

/**
 * Fills the members marked Config from the configuration file of the object's class. Keys that are missing leave them alone;
 * values that make no sense do too, with a warning.
 */
void LoadConfigValues(UObject* object);
