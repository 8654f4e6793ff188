/** What the motion elements of a part of the screen can do. */
export interface FeatureBundle {
  animations: boolean;
  gestures: boolean;
  drag: boolean;
  layout: boolean;
}

export const domMax: FeatureBundle = { animations: true, gestures: true, drag: true, layout: true };
