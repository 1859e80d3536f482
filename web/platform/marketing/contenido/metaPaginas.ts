/**
 * Holds the titles and descriptions that pages give to search engines and shared links.
 * `etiquetasDePagina` falls back on these values for what a page leaves out, and puts the origin
 * right before `imagen`, which must therefore begin with a slash.
 */
export const META_PREDETERMINADA = {
  titulo: 'Sistema y punto de venta para restaurantes en México | Tavrix',
  descripcion:
    'Tavrix es el sistema y punto de venta para restaurantes en México: caja, mesas, cocina, pedidos en línea, reparto e inventario.',
  imagen: '/og-tavrix.png',
  color: '#273955',
} as const

/**
 * Keyed by path. An entry without `indexable` counts as listed, so a page to be kept out has to
 * say false.
 */
export const META_PAGINAS = {
  '/': { titulo: META_PREDETERMINADA.titulo, descripcion: META_PREDETERMINADA.descripcion },
  '/funciones': {
    titulo: 'Funciones del software para restaurantes: caja, cocina, inventario | Tavrix',
    descripcion:
      'Todo lo que hace Tavrix: punto de venta, cocina en pantalla, tienda en línea, reparto, sitio web con IA, club de lealtad, inventario, gastos y reportes por sucursal.',
  },
  '/descargas': {
    titulo: 'Descargar Tavrix Caja para Windows | Tavrix',
    descripcion:
      'Descarga Tavrix Caja, la app de escritorio del punto de venta para restaurantes: imprime tickets y comandas USB o Wi-Fi sin programas extra y sigue sin internet.',
  },
  '/registro': {
    titulo: 'Crea tu restaurante | Tavrix',
    descripcion: 'Crea la cuenta de tu restaurante en dos pasos y empieza a vender hoy mismo.',
    indexable: false,
  },
}

/**
 * Gives no description, so the default one is used.
 */
export const META_NO_ENCONTRADA = { titulo: 'Página no encontrada — Tavrix', indexable: false }
