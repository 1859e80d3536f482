import { administracion, type Derechos, TODOS } from './Derechos.ts'

export const sitio: Derechos = {
  tablas: {
    // A visit leaves its trace, whoever comes.
    site_events: { agregar: TODOS },
    sitio_ia_borradores: { agregar: administracion, cambiar: administracion },
  },
  funciones: {
    sitio_editor_apartar: administracion,
    sitio_editor_descartar: administracion,
    sitio_editor_guardar: administracion,
    sitio_editor_publicar: administracion,
    sitio_editor_restaurar: administracion,
    sitio_ia_publicar: administracion,
    update_company_content: administracion,
  },
}
