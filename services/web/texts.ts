import type { Language } from '@halcyr/shared/languages';

export const TEXTS = {
  en: {
    signInTitle: 'Sign in to Halcyr',
    signInLead: 'Choose an account, and Halcyr opens by itself.',
    signUpTitle: 'Create your account',
    signUpLead: 'You get your own organization, with a sample database you can ask right away.',
    firstName: 'First name',
    lastName: 'Last name',
    email: 'Email',
    create: 'Create account',
    newHere: 'New here?',
    toSignUp: 'Create an account',
    known: 'Already have an account?',
    toSignIn: 'Sign in',
    local: 'This page runs on your own computer. Nothing you enter leaves it.',
    returnTitle: (name: string) => `Welcome, ${name}`,
    returnLead: 'You are signed in. Continue in Halcyr.',
    open: 'Open Halcyr',
    nothing: 'Nothing opened?',
    steps: [
      'If your browser asks whether it may open Halcyr, allow it.',
      'Check that Halcyr is running, and choose “Sign in” there again.',
      'Or enter this in a terminal, in the folder that you started Halcyr from:'
    ],
    copy: 'Copy',
    copied: 'Copied',
    close: 'You can close this page once Halcyr shows your name.',
    pages: {
      home: [
        'You don’t belong to an organization yet',
        'Ask an administrator to invite you, or sign in as someone else.'
      ],
      organization: ['Organization', 'Normally, you manage members and invitations here.'],
      newOrganization: ['New organization', 'Normally, you create organizations here.'],
      billing: ['Billing', 'Normally, you see plans, invoices and usage here.'],
      keys: ['Model keys', 'Normally, you manage your organization’s keys for model providers here.']
    },
    standIn: 'This local web site only signs people in.'
  },
  ar: {
    signInTitle: 'تسجيل الدخول إلى Halcyr',
    signInLead: 'اختر حسابًا، وسيُفتح Halcyr تلقائيًا.',
    signUpTitle: 'أنشئ حسابك',
    signUpLead: 'ستحصل على مؤسسة خاصة بك، مع قاعدة بيانات تجريبية يمكنك طرح الأسئلة عليها فورًا.',
    firstName: 'الاسم الأول',
    lastName: 'اسم العائلة',
    email: 'البريد الإلكتروني',
    create: 'إنشاء الحساب',
    newHere: 'جديد هنا؟',
    toSignUp: 'أنشئ حسابًا',
    known: 'لديك حساب بالفعل؟',
    toSignIn: 'سجّل الدخول',
    local: 'تعمل هذه الصفحة على جهازك، ولا يغادره أي شيء تدخله.',
    returnTitle: (name: string) => `مرحبًا ${name}`,
    returnLead: 'تم تسجيل دخولك. تابع في Halcyr.',
    open: 'افتح Halcyr',
    nothing: 'لم يُفتح Halcyr؟',
    steps: [
      'إذا طلب المتصفح الإذن بفتح Halcyr، فاسمح له.',
      'تأكّد من أن Halcyr يعمل، ثم اختر فيه «تسجيل الدخول» مرة أخرى.',
      'أو أدخل هذا الأمر في الطرفية، من المجلد الذي شغّلت منه Halcyr:'
    ],
    copy: 'نسخ',
    copied: 'تم النسخ',
    close: 'يمكنك إغلاق هذه الصفحة عندما يعرض Halcyr اسمك.',
    pages: {
      home: ['لا تنتمي إلى أي مؤسسة بعد', 'اطلب من أحد المسؤولين دعوتك، أو سجّل الدخول بحساب آخر.'],
      organization: ['المؤسسة', 'تُدار العضويات والدعوات هنا عادةً.'],
      newOrganization: ['مؤسسة جديدة', 'تُنشأ المؤسسات هنا عادةً.'],
      billing: ['الفوترة', 'تُعرض الخطط والفواتير والاستخدام هنا عادةً.'],
      keys: ['مفاتيح النماذج', 'تُدار مفاتيح مؤسستك لدى مزوّدي النماذج هنا عادةً.']
    },
    standIn: 'هذا الموقع المحلي مخصص لتسجيل الدخول فقط.'
  }
} satisfies Record<Language, object>;
