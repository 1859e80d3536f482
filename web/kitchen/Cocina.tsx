import { useTitulo } from '@/core/pantalla/useTitulo.ts'
import { PuertaDispositivoCocina } from '@/kitchen/dispositivo/PuertaDispositivoCocina.tsx'
import { SelectorCocina } from '@/kitchen/SelectorCocina.tsx'

/** The kitchen. A tablet on its wall needs nobody to sign in: a code of the branch opens it once. */
export default function Cocina() {
  useTitulo('Cocina')
  return (
    <PuertaDispositivoCocina>
      <SelectorCocina />
    </PuertaDispositivoCocina>
  )
}
