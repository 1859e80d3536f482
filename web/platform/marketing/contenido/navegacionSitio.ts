export const NAVEGACION_SITIO = [
  { to: '/funciones', label: 'Funciones' },
  { to: '/casos/pelkor-sushi', label: 'Caso de éxito' },
  { to: '/empresa', label: 'Empresa' },
] as const

/** What buttons to the sign-up say: `cierre` on the bands that close a page. */
export const LLAMADAS_ACCION = { principal: 'Crear cuenta', cierre: 'Crea tu restaurante' } as const
