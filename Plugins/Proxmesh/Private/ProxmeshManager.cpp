#include "ProxmeshManager.h"

AProxmeshManager::AProxmeshManager(const FObjectInitializer& initializer) : Super(initializer) {}

AProxmeshManager::~AProxmeshManager() = default;
