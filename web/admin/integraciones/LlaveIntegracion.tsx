/*
 * Draws the field for one secret of a service, with a chip for the stored one and a button to
 * delete it. The two are kept apart: the hint tells what is stored, and the field holds only what
 * is being typed. State and requests belong to the card above, which gets each change through the
 * callbacks.
 */
import { Trash2 } from 'lucide-react'
import { useId } from 'react'
import { EstadoSecreto } from '@/admin/integraciones/EstadoSecreto.tsx'
import type { PistaDeLlave } from '@/admin/integraciones/Integracion.ts'
import type { LlaveDeProveedor } from '@/admin/integraciones/proveedoresIntegracion.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Entrada } from '@/ui/Entrada.tsx'

interface LlaveIntegracionProps {
  readonly llave: LlaveDeProveedor
  /**
   * Undefined when the row or this key's hint is missing; the chip then says that nothing is set.
   */
  readonly pista: PistaDeLlave | undefined
  /**
   * The draft, empty when nothing was typed; it is never filled from the stored secret.
   */
  readonly escrita: string
  readonly onEscribir: (escrita: string) => void
  readonly guardando: boolean
  /**
   * Deletes the stored secret, so its button appears only with one, whatever the field holds.
   */
  readonly onBorrar: () => void
}

/** Keys are longer than what people type elsewhere; cut off, one would be refused by its service. */
const LARGO_MAXIMO = 4_000

/** Takes a new secret; the stored one never comes back. */
export function LlaveIntegracion({
  llave: { etiqueta, ayuda },
  pista,
  escrita,
  onEscribir,
  guardando,
  onBorrar,
}: LlaveIntegracionProps) {
  // A form may show several of these; an id of its own ties each label and note to the right
  // field.
  const id = useId()
  return (
    <div className="grid gap-1.5">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <label htmlFor={id} className="text-sm font-medium">
          {etiqueta}
        </label>
        <EstadoSecreto {...pista} />
      </div>
      <div className="flex gap-2">
        <Entrada
          id={id}
          aria-describedby={ayuda && `${id}-nota`}
          type="password"
          // A browser that knows the person's password would offer it here.
          autoComplete="new-password"
          maxLength={LARGO_MAXIMO}
          placeholder={pista?.set ? '•••••••• (escribe para reemplazar)' : ''}
          value={escrita}
          onChange={({ target }) => onEscribir(target.value)}
        />
        {pista?.set && (
          <BotonIcono
            type="button"
            icono={Trash2}
            etiqueta={`Borrar ${etiqueta}`}
            disabled={guardando}
            onClick={onBorrar}
          />
        )}
      </div>
      {ayuda && (
        <p id={`${id}-nota`} className="text-sm text-muted-foreground">
          {ayuda}
        </p>
      )}
    </div>
  )
}
