#pragma once

class UObject;

/**
 * Reads the members marked Config from the configuration file of the object's class. A missing key does not change its
 * member. Neither does an invalid value, which is logged as a warning.
 */
void LoadConfigValues(UObject* object);
