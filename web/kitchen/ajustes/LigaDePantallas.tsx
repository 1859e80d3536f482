import type { Sucursal } from '@/core/empresa/Sucursal.ts'
import { Campo } from '@/ui/Campo.tsx'
import { CampoCopiable } from '@/ui/CampoCopiable.tsx'

/** Where the branch's kitchen tablets find their screen. */
export function LigaDePantallas({ sucursal: { id, name } }: { readonly sucursal: Sucursal }) {
  return (
    <Campo
      etiqueta={`Liga de las pantallas de cocina de ${name}`}
      ayuda="Ábrela en cada tablet de cocina de esta sucursal y guárdala como favorito: así la pantalla siempre muestra las comandas de aquí."
      className="lg:max-xl:col-span-2"
    >
      <CampoCopiable
        valor={`${window.location.origin}/pos/cocina?pantalla=1&branch=${id}`}
        aviso="Liga copiada"
      />
    </Campo>
  )
}
