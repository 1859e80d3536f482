import { Link } from 'react-router'
import type { TipoSeccion } from '@/core/tema/tiposSeccion.ts'

interface FaltaEnElSitioProps {
  readonly seccion: TipoSeccion
  readonly enlace: string
  readonly children: string
}

/** Says that the published design does not show what is written here, and leads to the section that would. */
export function FaltaEnElSitio({ seccion, enlace, children }: FaltaEnElSitioProps) {
  return (
    <>
      {children}{' '}
      <Link
        to={`/pos/sitio-web?editor=1&seccion=${seccion}`}
        className="font-medium text-enfasis underline underline-offset-4"
      >
        {enlace}
      </Link>
    </>
  )
}
