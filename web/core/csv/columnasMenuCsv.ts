export type ColumnaMenuCsv = 'name' | 'category' | 'price' | 'description'

/** Lower-cased header cell of a menu file → the column it stands for. */
export const SINONIMOS_COLUMNAS_CSV: ReadonlyMap<string, ColumnaMenuCsv> = new Map([
  ['name', 'name'],
  ['nombre', 'name'],
  ['producto', 'name'],
  ['platillo', 'name'],
  ['category', 'category'],
  ['categoria', 'category'],
  ['categoría', 'category'],
  ['price', 'price'],
  ['precio', 'price'],
  ['description', 'description'],
  ['descripcion', 'description'],
  ['descripción', 'description'],
])
