/** Takes a step back, and returns whether it did. */
export interface BackHandler {
  (): boolean;
  /** How many steps back it could take now. One if it isn't defined. */
  steps?(): number;
  onStepsChange?(listener: () => void): () => void;
  /** Opens again what the last step has closed. */
  forward?(): boolean;
  /** Called when something else was opened, so that there is no step forward any more. */
  forget?(): void;
}
export interface Back {
  /** Handlers are asked in turn, the newest first, until one returns true. */
  addHandler(handler: BackHandler): () => void;
  /** Called at each step, before the handlers. */
  onStep(listener: () => void): () => void;
  /** Takes a step back, like the device's own button. Returns false if no handler took it. */
  step(): boolean;
}
