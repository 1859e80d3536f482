export type PasoIA =
  | 'cargando'
  | 'falla'
  | 'intro'
  | 'subir'
  | 'cuestionario'
  | 'generar'
  | 'esperando'
  | 'listo'
  | 'revisar'
  | 'menu'
  | 'exito'
  | 'publicado'

/** The road from files to a site, as its steps are shown. */
export const PASOS_SITIO_IA: readonly { readonly titulo: string; readonly pasos: readonly PasoIA[] }[] = [
  { titulo: 'Subir', pasos: ['subir'] },
  { titulo: 'Preguntas', pasos: ['cuestionario'] },
  { titulo: 'Generar', pasos: ['generar', 'esperando'] },
  { titulo: 'Revisar', pasos: ['listo', 'revisar', 'menu'] },
  { titulo: 'Publicar', pasos: ['exito', 'publicado'] },
]
