export interface ScrollGeometry {
  scrollTop: number;
  scrollHeight: number;
  clientHeight: number;
}

export const getMaxScroll = ({ scrollHeight, clientHeight }: ScrollGeometry) =>
  Math.max(0, scrollHeight - clientHeight);

/** Also true where there is nothing to scroll. */
export function isNearBottom(geometry: ScrollGeometry, thresholdPx: number): boolean {
  const maxScroll = getMaxScroll(geometry);
  return maxScroll === 0 || maxScroll - geometry.scrollTop <= thresholdPx;
}

/** One scroll event, as the rules for following the bottom see it. */
export interface FollowBottomInputs {
  userScrolling: boolean;
  preservingLayout: boolean;
  /** The position lies on either end of the scroll range. */
  landedOnClampBoundary: boolean;
  previousScrollTop: number;
  scrollTop: number;
  atBottom: boolean;
  wasFollowingBottom: boolean;
  movedUp: boolean;
  followBottomThresholdPx: number;
  /** How far the user has moved up since the list last stood at the bottom. */
  upwardTravelPx: number;
}

export interface FollowBottomDecision {
  nextFollowingBottom: boolean;
  shouldEndLayoutPreservation: boolean;
  shouldScheduleSnapToBottom: boolean;
}

/** A jump to an end of the range while the layout settles is the layout's doing, unless the user scrolls. */
export const countsAsUserMovement = ({
  userScrolling,
  preservingLayout,
  landedOnClampBoundary
}: Pick<FollowBottomInputs, 'userScrolling' | 'preservingLayout' | 'landedOnClampBoundary'>) =>
  userScrolling || !preservingLayout || !landedOnClampBoundary;

export function nextUpwardTravel(inputs: FollowBottomInputs): number {
  const movedUp = inputs.previousScrollTop - inputs.scrollTop;
  if (movedUp > 0 && countsAsUserMovement(inputs)) return inputs.upwardTravelPx + movedUp;
  return inputs.atBottom ? 0 : inputs.upwardTravelPx;
}

export function resolveFollowBottom(inputs: FollowBottomInputs): FollowBottomDecision {
  if (inputs.atBottom) {
    return {
      nextFollowingBottom: !inputs.movedUp || inputs.wasFollowingBottom,
      shouldEndLayoutPreservation: true,
      shouldScheduleSnapToBottom: false
    };
  }
  const userLeft = countsAsUserMovement(inputs) && inputs.upwardTravelPx > inputs.followBottomThresholdPx;
  const follows = inputs.wasFollowingBottom && !userLeft;
  return {
    nextFollowingBottom: follows,
    shouldEndLayoutPreservation: !follows,
    shouldScheduleSnapToBottom: follows
  };
}
