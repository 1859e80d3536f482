/*
 * Draws one read dish as a table row whose fields can be corrected in place. The row holds no
 * state of its own: it shows `fila`, and each edit goes up through `onCambiar` as a partial row,
 * to come back as new props. Confidence, duplicate mark and missing price decide only the tint,
 * the badges and the hints; none of them blocks an edit. The price field's id is exported so that
 * the list can put the focus there.
 */
import { Check, ImageOff } from 'lucide-react'
import { Checkbox } from 'radix-ui'
import { esRefArchivo, rutaRefArchivo } from '@/builder/secciones/FotoBorrador.ts'
import type { FilaMenuIA } from '@/menu/importar/FilaMenuIA.ts'
import type { ResolverImagen } from '@/site/documento/imagenSitio.ts'
import { Entrada } from '@/ui/Entrada.tsx'
import { EntradaDinero } from '@/ui/EntradaDinero.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface FilaPlatilloProps {
  readonly fila: FilaMenuIA
  /**
   * Worked out by the parent over the whole list, so that the row and the check before sending
   * agree on which prices are missing.
   */
  readonly sinPrecio: boolean
  /** Whether the owner has tried to add the dishes, and is shown what is missing. */
  readonly intentado: boolean
  readonly resolverImagen: ResolverImagen
  /**
   * Carries only the field that changed, such as `{ precio }`; the parent merges it into the row
   * with the same key.
   */
  readonly onCambiar: (cambio: Partial<FilaMenuIA>) => void
}

/**
 * Shared by the field below and by the code that focuses it, so the two cannot drift apart. The
 * key "a1" gives "precio-a1".
 */
export const idPrecio = (clave: string) => `precio-${clave}`

/** One dish that was read: whether it goes into the menu, and everything about it that may have been misread. */
export function FilaPlatillo({ fila, sinPrecio, intentado, resolverImagen, onCambiar }: FilaPlatilloProps) {
  const { key, nombre, descripcion, precio, precioTexto, confianza, incluir, duplicado, foto } = fila
  // Anything but 'alta' counts as doubtful, so a further level of confidence would be flagged too.
  const dudosa = confianza !== 'alta'
  // Only a reference to a file is resolved; any other `foto`, or an empty result, leaves the
  // placeholder icon.
  const url = esRefArchivo(foto) ? resolverImagen(rutaRefArchivo(foto)) : null
  // The tint leaves out a doubtful duplicate that is not ticked, as it will not be added; ticking
  // it brings the tint back. A missing price is told in text at once, but marked invalid only
  // after an attempt to add.
  return (
    <tr
      className={unirClases(
        `grid grid-cols-[2.75rem_minmax(0,1fr)_7rem] items-start gap-x-2 gap-y-2 border-t px-2 py-3
         lg:grid-cols-[2.75rem_3rem_minmax(0,2fr)_minmax(0,3fr)_8rem]`,
        !incluir && 'opacity-65',
        dudosa && (incluir || !duplicado) && 'bg-warning/10',
      )}
    >
      <td>
        <Checkbox.Root
          aria-label={`Incluir ${nombre}`}
          checked={incluir}
          onCheckedChange={(estado) => onCambiar({ incluir: estado === true })}
          className="group grid size-11 place-items-center"
        >
          <span className="grid size-5 place-items-center rounded-[0.3rem] border border-input bg-card text-primary-foreground group-data-[state=checked]:bg-primary">
            <Checkbox.Indicator>
              <Check className="size-3.5" strokeWidth={3} aria-hidden />
            </Checkbox.Indicator>
          </span>
        </Checkbox.Root>
      </td>
      <td className="max-lg:hidden">
        <span className="grid size-11 place-items-center overflow-hidden rounded-lg bg-muted text-muted-foreground">
          {url ? (
            <img src={url} alt="" className="size-full object-cover" />
          ) : (
            <ImageOff aria-hidden className="size-4" />
          )}
        </span>
      </td>
      <td className="grid gap-1.5">
        <Entrada
          aria-label="Nombre"
          maxLength={120}
          value={nombre}
          onChange={({ target }) => onCambiar({ nombre: target.value })}
        />
        {(dudosa || duplicado) && (
          <span className="flex flex-wrap gap-1">
            {dudosa && <Insignia>Confianza {confianza}</Insignia>}
            {duplicado && (
              <Insignia>{duplicado === 'existente' ? 'Ya está en tu menú' : 'Repetido arriba'}</Insignia>
            )}
          </span>
        )}
      </td>
      <td className="max-lg:order-last max-lg:col-span-2 max-lg:col-start-2">
        <Entrada
          aria-label="Descripción"
          maxLength={500}
          placeholder="Descripción (opcional)"
          value={descripcion}
          onChange={({ target }) => onCambiar({ descripcion: target.value })}
        />
      </td>
      <td className="grid gap-1 text-sm">
        <EntradaDinero
          id={idPrecio(key)}
          aria-label="Precio"
          placeholder="Precio"
          {...(sinPrecio && intentado && { 'aria-invalid': true })}
          className="text-base font-normal sm:text-sm"
          valor={precio}
          onCambio={(escrito) => onCambiar({ precio: escrito })}
        />
        {dudosa && precioTexto && <span className="text-muted-foreground">Decía: “{precioTexto}”</span>}
        {sinPrecio && <span className="text-destructive">Falta el precio</span>}
      </td>
    </tr>
  )
}
