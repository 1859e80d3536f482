import { administracion, type Derechos, encargados } from './Derechos.ts'

const todo = { agregar: administracion, cambiar: administracion, borrar: administracion }

export const inventario: Derechos = {
  tablas: {
    branch_stock: { agregar: administracion, cambiar: administracion },
    compound_recipe_ingredients: { agregar: administracion, borrar: administracion },
    compound_recipes: todo,
    conversion_inputs: { agregar: administracion, borrar: administracion },
    ingredient_conversions: todo,
    ingredients: { ...todo, agregar: { pueden: administracion, con: { current_stock: 0 } } },
    suppliers: todo,
  },
  funciones: {
    apply_stock_movement: administracion,
    bodega_ajustar: administracion,
    bodega_crear_traspaso: administracion,
    bodega_eliminar_compra: administracion,
    bodega_fijar_minimo: administracion,
    bodega_registrar_compra: administracion,
    fijar_stock: administracion,
    guardar_preparado: administracion,
    produce_compound: administracion,
    traspaso_cancelar: administracion,
    traspaso_recibir: { pueden: encargados, con: { p_corrige: false } },
  },
}
