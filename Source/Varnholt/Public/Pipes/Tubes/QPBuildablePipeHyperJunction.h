#pragma once

#include "Pipes/Tubes/QPBuildablePipeHyperAttachment.h"
#include "Pipes/Tubes/QPPipeHyperJunctionInfo.h"
#include "Pipes/Tubes/QPTubeWay.h"
#include "QPBuildablePipeHyperJunction.generated.h"

class USplineComponent;

/** Stores which path of a junction the traveler takes. */
USTRUCT()
struct VARNHOLT_API FQPPipeHyperJunctionPipeData : public FQPPipeHyperBasePipeData
{
	GENERATED_BODY()

	UPROPERTY()
	int32 TravelRouteIndex = 0;
};

/** A path through a junction. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPPipeHyperJunctionPath
{
	GENERATED_BODY()

	UPROPERTY(VisibleAnywhere, BlueprintReadWrite)
	TObjectPtr<UQPPipeConnectionComponentBase> Connection0;
	UPROPERTY(VisibleAnywhere, BlueprintReadWrite)
	TObjectPtr<UQPPipeConnectionComponentBase> Connection1;
	UPROPERTY(VisibleAnywhere, BlueprintReadWrite)
	TObjectPtr<USplineComponent> SplineComponent;
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(
	FOnPipeHyperJunctionConnectionInfoChanged, const FQPPipeHyperJunctionConnectionInfo&, connectionInfo);

/**
 * Connects more than two tubes. Travelers choose their exit on the way, or take the default one.
 *
 * Blueprint classes define the connections and the paths between them.
 */
UCLASS()
class VARNHOLT_API AQPBuildablePipeHyperJunction : public AQPBuildablePipeHyperAttachment, public IQPPipeHyperInterface
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Returns the info of all connections. Connections that players have not edited are labeled with a number. */
	UFUNCTION(BlueprintPure)
	TArray<FQPPipeHyperJunctionConnectionInfo> GetConnectionInfoList() const;
	/** Returns the info of all exits that can be reached from connectionEnteredThrough. */
	UFUNCTION(BlueprintPure)
	TArray<FQPPipeHyperJunctionConnectionInfo> GetConnectionInfoListForConnection(
		UQPPipeConnectionComponentBase* connectionEnteredThrough) const;
	/** Returns the exit that travelers take if they choose none. Null if no path begins at connectionEnteredThrough. */
	UFUNCTION(BlueprintPure)
	UQPPipeConnectionComponentBase* GetDefaultOutputConnection(UQPPipeConnectionComponentBase* connectionEnteredThrough) const;
	/** Sets the label and the other settings of an exit. */
	UFUNCTION(BlueprintCallable, BlueprintAuthorityOnly)
	void UpdateConnectionInfo(const FQPPipeHyperJunctionConnectionInfo& connectionInfo);

	UPROPERTY(BlueprintAssignable)
	FOnPipeHyperJunctionConnectionInfoChanged OnConnectionInfoChanged;

	TArray<TPair<UQPPipeConnectionComponentBase*, float>> GetPossibleConnectionsToTransitionThrough(
		AQPCharacterPlayer* player, UQPPipeConnectionComponentBase* enteredThrough) override;
	EPipeHyperEnterResult OnPipeEnterReal(AQPCharacterPlayer* player, UQPPipeConnectionComponentBase* enteredThrough,
		FPipeHyperTravelData& out_data, const FPipeHyperTravelData& hint) override;
	float GetLengthAlongPipe(AQPCharacterPlayer* player, const FPipeHyperTravelData& data) override;
	void GetLocationAndRotationAlongPipe(AQPCharacterPlayer* player, const FPipeHyperTravelData& data, float distance,
		FVector& out_location, FVector& out_direction) override;
	bool FindDistanceClosestToWorldLocation(AQPCharacterPlayer* player, const FVector& location, const FVector& velocity,
		FPipeHyperTravelData& out_data, float& out_distance) override;
	UQPPipeConnectionComponentBase* GetConnectionToTransitThrough(
		AQPCharacterPlayer* player, const FPipeHyperTravelData& data, float distance, float& inout_exitOffset) override;

	/** Filled by the Blueprint class, on the server and on clients */
	UPROPERTY(VisibleAnywhere, BlueprintReadWrite)
	TArray<FQPPipeHyperJunctionPath> JunctionPaths;

protected:
	/** Info of connections that players have not edited. In the label, the argument {0} stands for the number of the exit. */
	UPROPERTY(EditDefaultsOnly)
	FQPPipeHyperJunctionConnectionInfo DefaultConnectionInfo;

private:
	FQPTubeWay GetWay(int32 path) const;
	/** Returns the path of the traveler. Empty if the Blueprint class no longer defines it. */
	FQPTubeWay GetWay(const FPipeHyperTravelData& data) const;
	UFUNCTION()
	void OnRep_ConnectionInfoList();

	UPROPERTY(VisibleAnywhere, SaveGame, ReplicatedUsing = OnRep_ConnectionInfoList)
	TArray<FQPPipeHyperJunctionConnectionInfo> ConnectionInfoList;
};
