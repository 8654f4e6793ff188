export const nextFrame = () => new Promise<number>(requestAnimationFrame);

/** Resolves once the next frame has been drawn: only then does a task of its own run. */
export const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
