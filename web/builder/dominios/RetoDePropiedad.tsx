/*
 * Warns that another account is asking for the same domain and shows the TXT record that settles
 * whose it is. It keeps no state: the record comes in `reto`, and both buttons hand the decision
 * back to the parent, which checks the proof or drops the challenge.
 */
import { AyudaRegistroTxt } from '@/builder/dominios/AyudaRegistroTxt.tsx'
import type { RetoDominio } from '@/builder/dominios/DominioSitio.ts'
import { TablaRegistrosDns } from '@/builder/dominios/TablaRegistrosDns.tsx'
import { Button } from '@/ui/Button.tsx'

interface RetoDePropiedadProps {
  readonly reto: RetoDominio
  /**
   * The name of the running action, or null. Any action disables both buttons, but only 'agregar'
   * makes the first one look busy.
   */
  readonly ocupado: string | null
  readonly onComprobar: () => void
  readonly onCancelar: () => void
}

/** How to show that a domain is one's own that another restaurant has asked for. */
export function RetoDePropiedad({
  reto: { host, registro },
  ocupado,
  onComprobar,
  onCancelar,
}: RetoDePropiedadProps) {
  // The alert role has screen readers announce the box when it appears. The table and the help
  // stand between the second and third instructions, so the last list starts at 3 to carry on the
  // numbering.
  return (
    <div
      role="alert"
      className="grid grid-cols-1 gap-3 rounded-xl border border-warning/40 bg-warning/8 p-4 text-sm"
    >
      <p className="font-medium text-pretty">
        Otra cuenta está intentando conectar {host}, pero todavía no demuestra que es suya.
      </p>
      <p>Si el dominio es tuyo, demuéstralo y te lo quedas:</p>
      <ol className="list-decimal space-y-1 pl-5">
        <li>Entra al panel donde compraste tu dominio y busca la sección DNS.</li>
        <li>
          Agrega un registro nuevo de tipo <b>TXT</b> con estos datos y guárdalo:
        </li>
      </ol>
      <TablaRegistrosDns registros={[registro]} />
      <AyudaRegistroTxt registro={registro} />
      <ol start={3} className="list-decimal pl-5">
        <li>
          Espera unos minutos y presiona «Comprobar y conectar». Si aún no lo vemos, vuelve a intentarlo más
          tarde.
        </li>
      </ol>
      <div className="flex flex-wrap gap-2">
        <Button ocupado={ocupado === 'agregar'} disabled={ocupado !== null} onClick={onComprobar}>
          Comprobar y conectar
        </Button>
        <Button variant="outline" disabled={ocupado !== null} onClick={onCancelar}>
          Cancelar
        </Button>
      </div>
    </div>
  )
}
