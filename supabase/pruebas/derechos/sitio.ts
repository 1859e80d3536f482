import { administracion, type Derechos, TODOS } from './Derechos.ts'

export const sitio: Derechos = {
  tablas: {
    // A visit leaves its trace, whoever comes.
    site_events: { agregar: TODOS },
    sitio_ia_borradores: { agregar: administracion, cambiar: administracion },
  },
  funciones: { update_company_content: administracion },
}
