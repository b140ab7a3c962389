#include "Misc/CoreDelegates.h"

TMulticastDelegate<void()> FCoreDelegates::OnPreExit;
TMulticastDelegate<void(FCoreDelegates::FSeverityMessageMap&)> FCoreDelegates::OnGetOnScreenMessages;
TMulticastDelegate<void(TArray<FGraphicsResource>&)> FCoreDelegates::OnGetGraphicsResources;
TMulticastDelegate<void(bool)> FCoreDelegates::LoadedSaveGameChanged;
TMulticastDelegate<void(FVector, FRotator)> FCoreDelegates::ZRT_PlayerLocationChanged;
TMulticastDelegate<void(bool)> FCoreDelegates::OnlineOverlayStateChanged;

TMulticastDelegate<void(const FString&)> FCoreUObjectDelegates::PreLoadMap;
TMulticastDelegate<void(UWorld*)> FCoreUObjectDelegates::PostLoadMapWithWorld;
