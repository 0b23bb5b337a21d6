import { h, type FunctionalComponent, type VNodeChild } from 'vue'
import { htmlToElement } from '@/core/text/htmlToElement'

const allowed = new Set(['S', 'DEL', 'B', 'I', 'EM', 'STRONG', 'U', 'BR'])
const dropped = new Set(['SCRIPT', 'STYLE'])

/** Renders a text with its simple formatting tags; all other markup is stripped. */
export const RichText: FunctionalComponent<{ text: string }> = ({ text }) =>
  /[<&]/.test(text) ? drawNodes(htmlToElement(text)) : text
RichText.props = ['text']

function drawNodes(parent: Node): VNodeChild[] {
  return Array.from(parent.childNodes).flatMap((node): VNodeChild[] => {
    if (node instanceof Text) return [node.data]
    if (allowed.has(node.nodeName)) return [h(node.nodeName.toLowerCase(), drawNodes(node))]
    return dropped.has(node.nodeName) ? [] : drawNodes(node)
  })
}

/** Escapes plain text for use in `RichText` markup. */
export function escapeMarkup(text: string): string {
  return text.replaceAll('&', '&amp;').replaceAll('<', '&lt;')
}
