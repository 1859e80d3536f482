/*
 * Shows one text of the site as a labelled input tied to a single field of the shared `edicion`.
 * The value comes from the edited copy at each render and every keystroke goes back through
 * `edicion.ponerCampo`, so nothing is kept here. `Parte` ties `campo` to the fields of the part
 * that was given.
 */
import type { ReactNode } from 'react'
import type { CampoDe, ParteConCampos } from '@/builder/textos/edicionTextos.ts'
import type { EdicionTextos } from '@/builder/textos/useTextosSitio.ts'
import { AreaLarga } from '@/ui/AreaLarga.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'

interface CampoDeTextosProps<Parte extends ParteConCampos> {
  readonly edicion: EdicionTextos
  readonly parte: Parte
  readonly campo: CampoDe<Parte>
  readonly etiqueta: string
  readonly maximo: number
  /** Without it the text has a single line. */
  readonly filas?: number
  readonly ejemplo?: string | undefined
  readonly ayuda?: ReactNode
}

/** One text of the site. */
export function CampoDeTextos<Parte extends ParteConCampos>({
  edicion,
  parte,
  campo,
  etiqueta,
  maximo,
  filas,
  ejemplo,
  ayuda,
}: CampoDeTextosProps<Parte>) {
  const guardado: Readonly<Record<string, unknown>> = edicion.textos[parte] ?? {}
  // A field that is absent, or holds something other than a string, shows as empty; the input thus
  // has a string as its value at every render and stays controlled.
  const valor = typeof guardado[campo] === 'string' ? guardado[campo] : ''
  const comunes = {
    value: valor,
    maxLength: maximo,
    placeholder: ejemplo,
    onChange: ({ target }: { readonly target: { readonly value: string } }) =>
      edicion.ponerCampo(parte, campo, target.value),
  }
  return (
    <Campo etiqueta={etiqueta} ayuda={ayuda}>
      {filas ? <AreaLarga rows={filas} className="min-h-0" {...comunes} /> : <Entrada {...comunes} />}
    </Campo>
  )
}

/** What people can do in the long texts. */
export const AYUDA_DE_FORMATO =
  'Formato: línea vacía = párrafo nuevo · "## Título" = subtítulo · "- algo" = viñeta · **negritas**.'
