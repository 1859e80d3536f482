import { FileText, Globe, Images, LayoutTemplate, type LucideIcon, WandSparkles } from 'lucide-react'

export type IdPestanaSitio = 'editor' | 'medios' | 'ia' | 'textos' | 'dominio'

interface PestanaSitio {
  readonly id: IdPestanaSitio
  readonly etiqueta: string
  readonly icono: LucideIcon
  readonly resumen: string
}

const EDITOR: PestanaSitio = {
  id: 'editor',
  etiqueta: 'Editor visual',
  icono: LayoutTemplate,
  resumen: 'Arma y diseña tu sitio en vivo',
}

/** The parts of a restaurant's site that its administration works on. */
export const PESTANAS_SITIO: readonly PestanaSitio[] = [
  EDITOR,
  {
    id: 'medios',
    etiqueta: 'Fotos y videos',
    icono: Images,
    resumen: 'Tu biblioteca: lo que subiste, cuánto pesa y qué está en tu sitio',
  },
  {
    id: 'ia',
    etiqueta: 'Crear con IA',
    icono: WandSparkles,
    resumen: 'La IA propone diseño, textos y menú',
  },
  {
    id: 'textos',
    etiqueta: 'Textos del sitio',
    icono: FileText,
    resumen: 'Nosotros, preguntas, privacidad, SEO',
  },
  {
    id: 'dominio',
    etiqueta: 'Dominio propio',
    icono: Globe,
    resumen: 'Tu sitio en www.turestaurante.com',
  },
]

/** The tab that an address asks for; the editor's for a name that none has. */
export const pestanaSitio = (pedida: string): PestanaSitio =>
  PESTANAS_SITIO.find(({ id }) => id === pedida) ?? EDITOR
