import { Copy } from 'lucide-react'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { copiarTexto } from '@/ui/copiarTexto.ts'

/** Copies a value that is typed into a provider's panel. */
export function BotonCopiar({ valor }: { readonly valor: string }) {
  return (
    <BotonIcono
      icono={Copy}
      etiqueta={`Copiar ${valor}`}
      onClick={() => void copiarTexto(valor, 'Copiado')}
      className="-my-2 text-muted-foreground"
    />
  )
}
