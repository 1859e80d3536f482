import { Copy } from 'lucide-react'
import type { Sucursal } from '@/core/empresa/Sucursal.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'

/** Where the branch's kitchen tablets find their screen. */
export function LigaDePantallas({ sucursal: { id, name, slug } }: { readonly sucursal: Sucursal }) {
  const liga = `${window.location.origin}/pos/cocina?pantalla=1&branch=${slug || id}`

  async function copiar() {
    try {
      await navigator.clipboard.writeText(liga)
      avisar.exito('Liga copiada')
    } catch {
      avisar.error('No se pudo copiar')
    }
  }

  return (
    <Campo
      etiqueta={`Liga de las pantallas de cocina de ${name}`}
      ayuda="Ábrela en cada tablet de cocina de esta sucursal y guárdala como favorito: así la pantalla siempre muestra las comandas de aquí."
      className="border-t pt-5"
    >
      <div className="flex gap-2">
        <Entrada readOnly value={liga} onFocus={(evento) => evento.target.select()} />
        <Button variant="outline" onClick={copiar}>
          <Copy aria-hidden />
          Copiar
        </Button>
      </div>
    </Campo>
  )
}
