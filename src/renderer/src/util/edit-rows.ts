/** Changes to a list of rows that someone else holds: each hands over a complete new list. */
export function editRows<Row extends { key: string }>(rows: Row[], change: (rows: Row[]) => void) {
  return {
    edit: (key: string, changes: Partial<Row>) =>
      change(rows.map((row) => (row.key === key ? { ...row, ...changes } : row))),
    remove: (key: string) => change(rows.filter((row) => row.key !== key)),
    add: (row: Row) => change([...rows, row]),
  };
}
