import { administracion, type Derechos } from './Derechos.ts'

const todo = { agregar: administracion, cambiar: administracion, borrar: administracion }

export const menu: Derechos = {
  tablas: {
    categories: todo,
    menu_banners: todo,
    product_promotions: { agregar: administracion, borrar: administracion },
    product_proteins: todo,
    product_recipes: todo,
    products: todo,
    promotion_items: todo,
    promotions: todo,
  },
  funciones: {
    cambiar_areas_de_platillos: {
      pueden: administracion,
      con: { p_platillos: '{$products}', p_quitar: '{}', p_poner: '{}' },
    },
    cambiar_disponibilidad_sucursal: administracion,
    guardar_promocion: administracion,
    guardar_proteinas: { pueden: administracion, con: { p_cambios: [] } },
    mover_banner: { pueden: administracion, con: { p_banner: '$menu_banners' } },
    mover_categoria: { pueden: administracion, con: { p_categoria: '$categories' } },
    guardar_receta: { pueden: administracion, con: { p_lineas: [] } },
  },
}
