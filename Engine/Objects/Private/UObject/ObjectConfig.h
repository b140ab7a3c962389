#pragma once

class UObject;

/**
 * Reads the members marked Config from the configuration file of the object's class. If a key is missing or its value is invalid, the
 * member does not change. Invalid values are logged as warnings.
 */
void LoadConfigValues(UObject* object);
