/** Takes the device's step back, and answers whether it did. */
export interface BackHandler {
  (): boolean;
  /** How many steps it would take by now; one when it doesn't tell. */
  steps?(): number;
  onStepsChange?(listener: () => void): () => void;
  /** Shows again what the last step closed. */
  forward?(): boolean;
  /** Something else was opened since: no step forward leads to what was closed any more. */
  forget?(): void;
}
export interface Back {
  /** The newest handler is asked first; true means that it took the step back. */
  addHandler(handler: BackHandler): () => void;
  /** Hears of each step before the handlers do. */
  onStep(listener: () => void): () => void;
  /** Takes a step as the device's own button does; false when no handler took it. */
  step(): boolean;
}
