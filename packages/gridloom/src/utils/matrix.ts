export type Matrix<T> = T[][];

export const getNullMatrix = (width: number, height: number): Matrix<null> =>
  Array.from({ length: height }, () => new Array<null>(width).fill(null));

/** The first row gives the width; longer rows lose what stands beyond it. */
export function getTransposed<T>(matrix: Matrix<T>): Matrix<T> {
  if (matrix.length === 0) return matrix;
  return matrix[0].map((_, column) => matrix.map((row) => row[column]));
}
