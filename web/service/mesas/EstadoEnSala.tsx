import { Check } from 'lucide-react'
import { estadosDeMesa } from '@/core/pedidos/estadosDePedido.ts'
import type { EstadoMesa } from '@/service/mesas/estadoDeMesa.ts'
import { ChipEstadoMapeado } from '@/ui/ChipEstado.tsx'
import { Insignia } from '@/ui/Insignia.tsx'

/** Among thirty tables what is ready has to be found, and what is free keeps quiet. */
export function EstadoEnSala({ estado }: { readonly estado: EstadoMesa }) {
  switch (estado) {
    case 'libre':
      return <span className="text-sm text-muted-foreground">{estadosDeMesa.libre.etiqueta}</span>
    case 'ocupada':
      return <ChipEstadoMapeado estado="ocupada" etiquetas={estadosDeMesa} />
    case 'lista':
      return (
        <Insignia className="bg-success px-2 text-success-foreground">
          <Check aria-hidden />
          {estadosDeMesa.lista.etiqueta}
        </Insignia>
      )
  }
}

/** The card around it. */
export const tarjetaEnSala: Readonly<Record<EstadoMesa, string>> = {
  libre: '',
  ocupada: 'bg-card',
  lista: 'border-success bg-success/10 ring-1 ring-success',
}
