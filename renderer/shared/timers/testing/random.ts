/** Answers a whole number from 0 on, below the given one. */
export type Random = (below: number) => number;

/** The same seed brings the same course of chance. */
export function randomFrom(seed: number): Random {
  let state = seed;
  return (below) => {
    state = (state * 48_271) % 2_147_483_647;
    return state % below;
  };
}
