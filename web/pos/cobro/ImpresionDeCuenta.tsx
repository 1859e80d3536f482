import { Printer } from 'lucide-react'
import { useState } from 'react'
import type { ImportesCuenta } from '@/pos/cobro/DetallesCobro.ts'
import { EstadoImpresoraTicket } from '@/printing/EstadoImpresoraTicket.tsx'
import { Button } from '@/ui/Button.tsx'
import { useTarea } from '@/ui/useTarea.ts'

interface ImpresionDeCuentaProps {
  readonly importes: ImportesCuenta
  readonly onTermica: (importes: ImportesCuenta) => Promise<void>
  readonly onNavegador: (importes: ImportesCuenta) => void
}

/** The bill on paper, from the tickets' printer or from the browser. */
export function ImpresionDeCuenta({ importes, onTermica, onNavegador }: ImpresionDeCuentaProps) {
  const [lista, setLista] = useState(false)

  const [imprimiendo, imprimir] = useTarea(async () => onTermica(importes))

  return (
    <section aria-label="Impresión" className="grid gap-2 max-md:order-4">
      <h3 className="font-semibold">Impresión</h3>
      <EstadoImpresoraTicket onStatusChange={setLista} />
      <div className="grid grid-cols-2 gap-2">
        <Button variant="outline" disabled={!lista} ocupado={imprimiendo} onClick={imprimir}>
          <Printer aria-hidden />
          Térmica
        </Button>
        <Button variant="outline" onClick={() => onNavegador(importes)}>
          Navegador
        </Button>
      </div>
    </section>
  )
}
