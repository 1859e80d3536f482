/*
 * Draws the part of the branch form that describes its public page: a switch and, while it is on,
 * the text fields. Nothing is stored here. Values come from `forma` and every edit goes up through
 * `onCambio`, so a field shows what was typed only once the holder has merged the change.
 * Switching off merely takes the fields off the screen: their texts stay in `forma` and are there
 * again when the switch goes back on.
 */
import type { FormularioSucursal } from '@/admin/sucursales/FormularioSucursal.ts'
import { nombreEmpresa } from '@/core/empresa/empresaActual.ts'
import { Campo } from '@/ui/Campo.tsx'
import { AreaTexto, Entrada } from '@/ui/Entrada.tsx'
import { Interruptor } from '@/ui/Interruptor.tsx'

interface PaginaPublicaProps {
  readonly forma: FormularioSucursal
  /**
   * Receives only the field that changed, such as `{ publicar: true }`. It has to be merged into
   * the form, since replacing the form with it would lose the rest.
   */
  readonly onCambio: (cambios: Partial<FormularioSucursal>) => void
}

/**
 * Taken from the form's own keys, so a misspelt field does not compile. `publicar` has no
 * underscore after its p and stays out, which keeps its boolean away from the text inputs.
 */
type Clave = Extract<keyof FormularioSucursal, `p_${string}`>

/** What the branch tells on the restaurant's site, and through it to search engines. */
export function PaginaPublica({ forma, onCambio }: PaginaPublicaProps) {
  const campo = (clave: Clave) => ({
    value: forma[clave],
    // Typing Roma under `p_zona` sends `{ p_zona: 'Roma' }`. The text goes up untrimmed, or a
    // space between two words could not be typed; `filaDeSucursal` trims it on saving.
    onChange: ({ target }: { target: { value: string } }) => onCambio({ [clave]: target.value }),
  })
  // Only a placeholder: it follows the branch's name as it is typed, but `p_nombre` stays empty
  // until someone writes there.
  const titulo = `Título (${nombreEmpresa('Restaurante')} — ${forma.name || 'Sucursal'})`
  return (
    <fieldset className="grid min-w-0 items-start gap-4 rounded-xl border p-4 sm:col-span-2 sm:grid-cols-2">
      <legend className="sr-only">Página pública</legend>
      <Campo
        etiqueta="Página pública en el sitio"
        ayuda="Aparece en /sucursales y en Google (dirección, horario, zonas de reparto)."
        className="pr-16 sm:col-span-2"
      >
        <Interruptor
          valor={forma.publicar}
          onCambio={(publicar) => onCambio({ publicar })}
          className="absolute top-0 right-0"
        />
      </Campo>
      {forma.publicar && (
        <>
          <Campo etiqueta="Título">
            <Entrada placeholder={titulo} {...campo('p_nombre')} />
          </Campo>
          <Campo etiqueta="Zona">
            <Entrada placeholder="Zona como la busca la gente (Roma Norte)" {...campo('p_zona')} />
          </Campo>
          <Campo etiqueta="Calle">
            <Entrada placeholder="Calle y número" {...campo('p_calle')} />
          </Campo>
          <Campo etiqueta="Colonia">
            <Entrada placeholder="Colonia" {...campo('p_colonia')} />
          </Campo>
          <Campo etiqueta="Código postal">
            <Entrada placeholder="Código postal" inputMode="numeric" {...campo('p_cp')} />
          </Campo>
          <Campo etiqueta="Referencia">
            <Entrada placeholder="Referencia (frente al parque)" {...campo('p_referencia')} />
          </Campo>
          <Campo etiqueta="Horario">
            <Entrada placeholder="Horario (ej. Todos los días · 1:00 – 10:00 p.m.)" {...campo('p_horario')} />
          </Campo>
          <Campo etiqueta="Foto de la fachada">
            <Entrada
              type="url"
              maxLength={2000}
              placeholder="Foto de la fachada (URL)"
              {...campo('p_imagen')}
            />
          </Campo>
          <Campo etiqueta="Colonias de reparto" className="sm:col-span-2">
            <Entrada
              maxLength={2000}
              placeholder="Colonias a las que reparte, separadas por coma"
              {...campo('p_colonias')}
            />
          </Campo>
          <Campo
            etiqueta="Descripción"
            ayuda="Google la toma en la siguiente publicación del sitio. Pon solo colonias que estén dentro de su zona de reparto."
            className="sm:col-span-2"
          >
            <AreaTexto
              rows={2}
              placeholder="Descripción corta para Google"
              {...campo('p_descripcion')}
              className="min-h-18"
            />
          </Campo>
        </>
      )}
    </fieldset>
  )
}
