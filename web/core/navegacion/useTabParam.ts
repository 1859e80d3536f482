import { useSearchParams } from 'react-router'

/** The screen's open tab, kept in the address: a link can name it, and "back" leaves the screen at once. */
export function useTabParam(porOmision: string): [tab: string, fijarTab: (tab: string) => void] {
  const [parametros, fijarParametros] = useSearchParams()

  function fijarTab(tab: string) {
    const nuevos = new URLSearchParams(parametros)
    if (tab === porOmision) nuevos.delete('tab')
    else nuevos.set('tab', tab)
    fijarParametros(nuevos, { replace: true })
  }

  return [parametros.get('tab') || porOmision, fijarTab]
}
